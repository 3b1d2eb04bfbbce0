#include "kit/dialogs/TermsDialog.h"

#include "kit/Kit.h"

namespace ORVO {

TermsDialog& TermsDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "TermsDialog").Add<TermsDialog>();
    dialog.CloseOtherDialogs = false; // the question or the settings wait below
    SceneObject& panel = UI::DialogPanel(dialog, "TERMS/TITLE", {1400, 860});
    Label& text = UI::Text(panel, "TERMS/TEXT", {0, -20}, {1220, 700}, 42);
    text.Align.X = 0;
    return dialog;
}

}
