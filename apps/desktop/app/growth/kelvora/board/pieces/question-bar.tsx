// The open question, and the one thing to do next.
import { type ReactNode, useRef } from 'react';
import type { Overview } from '#shared/service/growth/kelvora.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { useFocusStays } from '../../../../core/kit/dialogs/focus-stays.ts';
import { Primary } from '../../first-run/pieces.tsx';
import { RunNote } from '../../first-run/thought-step.tsx';
import { Thinking } from '../../kit/thinking.tsx';
import { say } from '../../words/say.ts';
import { splitQuestion } from '../../words/split-text.ts';
import { STEP_WORDS } from '../carry-out-step.ts';
import type { ConsoleState } from '../console-state.ts';
import { stagesOf } from '../reasoning.ts';

/**
 * The bar keeps no data of its own: text, run and failure come from `state`, and `onNext` is
 * handed down to the button that names the next step.
 */
export interface QuestionBarProps {
  state: ConsoleState;
  onNext(): void;
}

/**
 * An overview wins over a failure, so when both are set the question stays and the failure text is
 * not drawn here. With neither, the section is empty and marked busy; it is still rendered, so the
 * ref given to `useFocusStays` keeps its element while the content changes.
 */
export function QuestionBar({ state, onNext }: QuestionBarProps): ReactNode {
  const bar = useRef<HTMLElement>(null);
  useFocusStays(bar);
  const { overview, failure } = state;
  return (
    <section
      ref={bar}
      className="kl-light-question"
      aria-label="Open question"
      aria-busy={!overview && !failure}
      tabIndex={-1}
    >
      {overview ? (
        <Next {...{ state, onNext, overview }} />
      ) : (
        failure && (
          <>
            <p role="alert">{failure}</p>
            <Button look="outline" onClick={() => void state.again()}>
              Try again
            </Button>
          </>
        )
      )}
    </section>
  );
}

/**
 * A kind that has no entry in `STEP_WORDS` still gets a usable button, labelled 'Open the board'.
 */
function Next({ state, onNext, overview }: QuestionBarProps & { overview: Overview }): ReactNode {
  const { run } = state;
  const { nextAction: next, investigation: question } = overview;
  const { head, tail } = splitQuestion(say(question?.question));
  // `stagesOf` gives null without a run and after a failed one, so the button comes back for
  // another try. While a run is under way its stages take the button's place.
  const stages = stagesOf(run);
  return (
    <>
      <div>
        <h1>{head || 'No question is open'}</h1>
        {tail && <p>{tail}</p>}
        <RunNote run={run} />
      </div>
      {stages ? (
        <Thinking stages={stages} />
      ) : (
        next && (
          <div className="kl-light-next">
            <small>{next.actor}</small>
            <Primary off={next.offSystem} onClick={onNext}>
              {STEP_WORDS[next.kind] ?? 'Open the board'}
            </Primary>
          </div>
        )
      )}
    </>
  );
}
