// How one question was chosen out of four: one after the other is ruled out, with the argument against it.
import { type ReactNode, useState } from 'react';
import type { Investigation } from '#shared/service/growth/kelvora.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { leadAndRest } from '../../words/fit-text.ts';
import { say } from '../../words/say.ts';
import { splitQuestion } from '../../words/split-text.ts';
import { Primary, StepWords } from '../pieces.tsx';

export interface ChooseProps {
  question: Investigation;
  busy: boolean;
  onGoOn(): void;
}

/**
 * Each press rules out one more candidate until all those with an argument against them are out;
 * then the same button calls onGoOn. Quick presses count one by one only while ruling out, so a
 * hasty second one doesn't also leave the step.
 */
export function Choose({ question, busy, onGoOn }: ChooseProps): ReactNode {
  const wrong = question.candidates.filter(({ ruledOut }) => ruledOut !== null);
  // How many of the wrong ones are shown as ruled out so far, not which: they go in the order of
  // the list.
  const [out, setOut] = useState(0);
  // True from the start if no candidate was ruled out.
  const isLeft = out >= wrong.length;
  const { lead } = leadAndRest(say(question.rationale));
  // Counts the wrong candidates while the list is rendered, and starts from 0 on every render.
  let place = 0;
  return (
    <section className="kl-light-step">
      <StepWords
        eyebrow="THE QUESTION"
        title={isLeft ? 'This one is worth finding out next' : 'Four questions, and time for one'}
      >
        {isLeft ? lead.join(' ') : 'Three of them can wait. See why, one after the other.'}
      </StepWords>
      <ol className="kl-light-candidates">
        {question.candidates.map(({ question: text, ruledOut }) => {
          // The count goes up only for candidates with an argument against them, because the right
          // side of && is skipped for the others. If the first and third of three are wrong and
          // out is 1, the first has place 0 and is struck, the second isn't counted, and the third
          // has place 1 and still stands.
          const isOut = ruledOut !== null && place++ < out;
          const { head, tail } = splitQuestion(say(text));
          return (
            <li key={text} data-out={isOut || undefined} data-left={(isLeft && !isOut) || undefined}>
              {isOut ? <s>{head}</s> : <b>{head}</b>}
              {isOut ? <p>{say(ruledOut)}</p> : isLeft && tail && <p>{tail}</p>}
            </li>
          );
        })}
      </ol>
      <p className="kl-light-ways">
        <Primary repeats={!isLeft} disabled={busy} onClick={isLeft ? onGoOn : () => setOut(out + 1)}>
          {isLeft ? 'Design the experiment' : 'Rule one out'}
        </Primary>
        {!isLeft && <Button onClick={() => setOut(wrong.length)}>Show what is left</Button>}
      </p>
    </section>
  );
}
