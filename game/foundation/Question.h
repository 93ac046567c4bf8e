#pragma once

// What the game's data must ask of the play, without looking into it. One function answers, and says so
// before the game starts; without an answer the result is empty.
//
//   inline Question<bool(const Message&)> ShowMessage;              // whoever asks includes only this
//   static const AnswerTo SHOWN_IN_A_BOX(ShowMessage, &ShowInBox);  // beside the dialogs
template <class Signature>
class Question;

template <class Result, class... Arguments>
class Question<Result(Arguments...)> {
public:
    using Function = Result (*)(Arguments...);

    Result operator()(Arguments... arguments) const { return answer ? answer(arguments...) : Result(); }

private:
    friend struct AnswerTo;
    Function answer = nullptr;
};

struct AnswerTo {
    template <class Signature>
    AnswerTo(Question<Signature>& question, typename Question<Signature>::Function function) {
        question.answer = function;
    }
};
