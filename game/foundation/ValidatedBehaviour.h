#pragma once

#include "game/foundation/PointerEnterSettable.h"

// Base of the panels that look, when they come to life, whether everything was set that they need. One that
// lacks something switches its object off.
class ValidatedBehaviour : public PointerEnterSettable {
public:
    void OnCreate() final { ValidateOnCreate(); }

protected:
    // An override checks its own references with IsSet and hands the result on to the base.
    virtual bool ValidateComponents(bool valid) { return valid; }
    virtual void ValidateOnCreate();

    template <class T>
    bool IsSet(const T& field, const char* name) const {
        if (field) return true;
        ReportMissing(name);
        return false;
    }

private:
    void ReportMissing(const char* name) const;
};
