/*
 * Keeps the ambient colour and lets drawables share a material until one of them changes it.
 * Whatever changes a value or look goes through `OwnMaterial`, which copies on the first change.
 */
#include "platform/Drawing.h"

namespace ORVO {

static Color ambient;
Color AmbientColor() { return ambient; }
void SetAmbientColor(Color color) { ambient = color; }

float Material::Get(std::string_view name) const {
    auto found = Values.find(name);
    return found == Values.end() ? 0 : found->second;
}

Color Material::GetColor(std::string_view name) const {
    auto found = Colors.find(name);
    return found == Colors.end() ? Color() : found->second;
}

void Drawable::UseMaterial(std::shared_ptr<const Material> shared) {
    // `own` must go with the old material, or the next change would miss the new one.
    material = std::move(shared);
    own = nullptr;
}

Material& Drawable::OwnMaterial() {
    // `own` is set only while `material` is this drawable's copy, so the shared one stays
    // untouched.
    if (!own) {
        auto copy = material ? std::make_shared<Material>(*material) : std::make_shared<Material>();
        own = copy.get();
        material = std::move(copy);
    }
    return *own;
}

void Drawable::UseLook(Material::Look look) { OwnMaterial().Kind = look; }

void Drawable::SetMaterialValue(std::string_view name, float value) {
    auto& values = OwnMaterial().Values;
    if (auto known = values.find(name); known != values.end())
        known->second = value;
    else
        values.emplace(name, value);
}

float Drawable::MaterialValue(std::string_view name) const { return material ? material->Get(name) : 0; }

}
