// The main screen of the console: the steps of a new company, or the board; and the sheets that open over both.
import { type ReactNode, useEffect, useRef } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../../core/kit/figures/empty-note.tsx';
import { FirstRun } from '../first-run/first-run.tsx';
import '../kit/root.css';
import { Toast, useToast } from '../kit/toast.tsx';
import { DecisionSheet } from '../records/decision-sheet.tsx';
import { ExperimentDrawer } from '../records/experiment-drawer.tsx';
import { RecordObservationDrawer } from '../records/record-observation-drawer.tsx';
import { Board } from './board.tsx';
import { type ConsoleState, useConsoleState } from './console-state.ts';

/** `path` is the address; the segment after "/internal/kelvora/" opens that view. */
export function LightRoot({ path }: { path: string }): ReactNode {
  const { message, tell } = useToast();
  const state = useConsoleState(path, tell);
  // While `isAsking` holds, the name is null even if an overview is loaded, so the title falls
  // back to plain "Kelvora". A missing overview gives undefined, with the same result.
  const name = state.isAsking ? null : state.overview?.company.name;
  useEffect(() => {
    document.title = name ? `${name} · Kelvora` : 'Kelvora';
  }, [name]);
  return (
    <div className="kl-root kl-light-root">
      <Screen state={state} />
      {state.companyId && <Sheets state={state} company={state.companyId} tell={tell} />}
      <Toast message={message} />
    </div>
  );
}

function Screen({ state }: { state: ConsoleState }): ReactNode {
  const { companies, overview, failure, isFirstRun, view, again } = state;
  // Between two companies the board stays, and waits for the other record.
  const isBoard = useRef(false);
  // Nothing is known only when there is no overview, no first run and the view is 'board'. Then
  // the ref keeps its last value. Going from company A to B, the overview may be undefined for a
  // while: the ref is still true from A, so the board stays mounted. On a fresh start it is false,
  // and the placeholder shows.
  const isKnown = overview !== undefined || isFirstRun || view !== 'board';
  // Written during the render, not in an effect, because the returns just below already read it.
  if (isKnown) isBoard.current = !isFirstRun;
  if (companies && isFirstRun) return <FirstRun state={state} />;
  if (companies && isBoard.current) return <Board state={state} />;
  // Reached while the companies have not arrived, or while it is still open whether to show the
  // steps or the board. It counts as busy until a failure is set, which then offers a retry.
  return (
    <div className="kl-light-first" aria-busy={!failure}>
      {failure && (
        <EmptyNote role="alert" action={<Button onClick={() => void again()}>Try again</Button>}>
          {failure}
        </EmptyNote>
      )}
    </div>
  );
}

interface SheetsProps {
  state: ConsoleState;
  company: string;
  tell(message: string): void;
}

/** They stay in the page while they are closed, and keep what was typed. */
function Sheets({ state, company, tell }: SheetsProps): ReactNode {
  const { overview, sheet, open, again, isFirstRun, graduate } = state;
  // One `sheet` value holds whichever sheet is open, so null closes any of the three.
  const close = (): void => open(null);
  const belief = sheet?.kind === 'record' ? sheet.belief : null;
  // The null check comes first because `belief.id` would throw while no record sheet is open.
  const isInQuestion = belief !== null && belief.id === overview?.investigation?.primaryAssumption?.id;
  // The drawer gets the experiment only if the belief is the one in question and the experiment is
  // RUNNING or CLOSED. With any other status it gets null.
  const hasBegun = overview?.experiment?.status === 'RUNNING' || overview?.experiment?.status === 'CLOSED';
  return (
    <>
      <RecordObservationDrawer
        open={sheet?.kind === 'record'}
        company={company}
        belief={belief}
        experiment={isInQuestion && hasBegun ? overview.experiment : null}
        onClose={close}
        onSaved={() => {
          tell('Observation recorded');
          void again();
        }}
      />
      <ExperimentDrawer
        open={sheet?.kind === 'experiment'}
        overview={overview ?? null}
        id={sheet?.kind === 'experiment' ? sheet.id : null}
        onClose={close}
        tell={tell}
        onMoved={again}
      />
      <DecisionSheet
        open={sheet?.kind === 'decision'}
        company={company}
        onClose={close}
        onSaved={() => {
          // Only a decision saved during the first run calls `graduate`, and it does so before
          // `again`. A refused decision also calls `again`, but shows no toast from here.
          if (isFirstRun) graduate();
          tell('Decision recorded');
          void again();
        }}
        onRefused={() => void again()}
      />
    </>
  );
}
