/*
 * Defines the shared Instance that OnCreate points at the component being created.
 */
#include "match3/scene/tutorials/Match3Tutorials.h"

namespace ORVO::Match3 {

Ref<Match3Tutorials> Match3Tutorials::Instance;

}
