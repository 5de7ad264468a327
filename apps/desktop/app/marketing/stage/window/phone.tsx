// The published page on somebody's phone, with what they answer.
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import { frameWord } from '../../../onboarding/scenes/frame-words.ts';
import type { StageDemo, StageState } from '../steps.ts';
import { Questions } from '../view/block-view.tsx';

/**
 * Draws the page as a visitor answers it: the title, a name field, the questions and a button. The
 * wording comes from the demo's blocks, the name and the chosen answer from the state. Once
 * `phoneSent` is set, thanks replace everything below the title.
 */
export function Phone({ t, st, demo }: { t: Translate; st: StageState; demo: StageDemo }): ReactNode {
  const title = demo.blocks.find((block) => block.kind === 'title');
  const quiz = demo.blocks.find((block) => block.kind === 'quiz');
  // The form's second field is its question: of 'Name' and 'Day', 'Day' is asked, and a form with
  // one field gets an empty title. Its own button text goes before the general one.
  const form = demo.blocks.find((block) => block.kind === 'form');
  return (
    <div className="stg-phone">
      <b>{title && 'text' in title && title.text}</b>
      {st.phoneSent ? (
        <p className="stg-thanks">
          <Check size={34} aria-hidden="true" />
          {frameWord(t, 'reactiveForm.submitted')}
        </p>
      ) : (
        <>
          <span className="stg-field">
            {st.phoneName}
            <i className="stg-caret" />
          </span>
          {quiz && <Questions title={quiz.question} options={quiz.options} chosen={st.phoneAns} />}
          {form && <Questions title={form.fields[1] ?? ''} options={form.options} chosen={st.phoneAns} />}
          <span className="stg-button">{form?.button ?? frameWord(t, 'reactiveForm.submit')}</span>
        </>
      )}
    </div>
  );
}
