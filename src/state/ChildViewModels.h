#pragma once

#include <QObject>

#include <map>
#include <typeindex>

/// View models of the features that one of this layer makes on first use and then shares, one of each
/// type. Only the caller needs to know the type, so the features stay above this layer.
class ChildViewModels
{
public:
    explicit ChildViewModels(QObject* owner) : m_owner(owner) {}

    /// `make` gives a new `Model`, which becomes a child of the owner.
    template <class Model, class Make>
    Model* get(Make make)
    {
        if (const auto found = m_models.find(typeid(Model)); found != m_models.end())
            return static_cast<Model*>(found->second);
        Model* model = make();
        model->setParent(m_owner);
        m_models.emplace(typeid(Model), model);
        return model;
    }

    /// The models stay until the event loop's next turn, for views that are being taken down.
    void release()
    {
        for (const auto& [type, model] : std::exchange(m_models, {}))
            model->deleteLater();
    }

private:
    QObject* m_owner;
    std::map<std::type_index, QObject*> m_models;
};
