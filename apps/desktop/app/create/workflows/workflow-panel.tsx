// A run of a workflow over the screen: how far it is, and what it asks the person now.
import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import { isOver, type RunEvent, type WorkflowRun } from '#shared/service/workflows.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog, QuietPrimary } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { createStore, useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useElapsed } from '../tray/use-elapsed.ts';
import { respondToStep } from './client.ts';
import { type FollowedRun, type FollowedState, followRun } from './follow-run.ts';
import { statusBadge, statusLabel } from './run-status.ts';
import { StepWidget } from './step-widgets.tsx';
import { forgetAnswer } from './unsent-answers.ts';
import './workflows.css';

export interface WorkflowPanelProps {
  runId: string;
  /** Called once. */
  onTerminal(status: string, outcome?: string): void;
  onClose(): void;
}

/** The service does this step by itself. */
const AT_WORK = { kind: 'task' };
/**
 * Read until the effect in useFollowedRun has started to follow, so that useStore has a store from
 * the first render and the panel says it is loading.
 */
const NOTHING = createStore<FollowedState>({
  run: null,
  definition: null,
  events: [],
  isLoading: true,
  lastError: null,
});

export function WorkflowPanel({ runId, onTerminal, onClose }: WorkflowPanelProps): ReactNode {
  const { t } = useTranslation();
  const followed = useFollowedRun(runId, onTerminal);
  const { run, definition, events, isLoading, lastError } = useStore(followed?.state ?? NOTHING);
  const { answer, sending, failure, answered } = useAnswers(runId, followed);
  const screen = run?.awaitPayload?.overlay;
  // Stays false when the payload names no overlay.
  const isInScreen = useStore(openOverlays, (open) => screen !== undefined && open.has(screen));
  const steps = definition?.steps ?? [];
  // -1 when the run stands at no known step. Then `step` is undefined, and neither a question nor
  // the progress bar is drawn.
  const at = steps.findIndex(({ id }) => id === run?.currentStepId);
  const step = steps[at];
  // Asked a second time, a step begins anew.
  const asked = step && `${step.id} ${answered[step.id] ?? 0}`;
  // The next question may come before the answer to the last one is through, and is answered all the same.
  const isSending = sending !== null && sending === step?.id;
  // Undefined while an answer is on its way, so the effect runs once more when it is refused and
  // the same question stands there again.
  const section = useFocusOnNew(isSending ? undefined : asked);
  // Has to stay below the hooks, which React needs in the same order at each render. The hooks
  // keep following the run while the panel is hidden.
  if (isInScreen) return null;
  return (
    <QuietDialog
      title={run?.title ?? t('workflow.title')}
      subtitle={run && <RunLine run={run} at={at} of={steps.length} />}
      testId="workflow-panel"
      width={520}
      onClose={onClose}
      footer={run && isOver(run.status) && <QuietPrimary onClick={onClose}>{t('common.close')}</QuietPrimary>}
    >
      {isLoading && <p className="wf-quiet">{t('common.loading')}</p>}
      {lastError !== null && (
        <div className="wf-widget" role="alert">
          <p>{t('workflow.unread', { reason: lastError })}</p>
          <Button look="outline" className="wf-send" onClick={() => void followed?.look()}>
            {t('common.retry')}
          </Button>
        </div>
      )}
      {run && isOver(run.status) && (
        <p className="wf-outcome" role="status">
          {run.outcome || t(`workflow.end.${run.status.toLowerCase()}`)}
        </p>
      )}
      {run && step && !isOver(run.status) && (
        <section ref={section} aria-label={step.title}>
          <h3 className="wf-question">{step.title}</h3>
          <StepWidget
            key={asked}
            step={run.awaitPayload ? step : AT_WORK}
            payload={run.awaitPayload}
            disabled={isSending}
            onSubmit={(response) => void answer(step.id, response)}
            answerKey={`${runId}/${step.id}`}
          />
          {!run.awaitPayload && <WorkClock events={events} />}
          {failure && (
            <p className="wf-failure" role="alert">
              {failure}
            </p>
          )}
        </section>
      )}
    </QuietDialog>
  );
}

function useFollowedRun(runId: string, onTerminal: WorkflowPanelProps['onTerminal']): FollowedRun | null {
  const [followed, setFollowed] = useState<FollowedRun | null>(null);
  // Holds the callback of the latest render. As a dependency of the effect, a function made anew
  // at each render would end and restart the following every time.
  const tell = useRef(onTerminal);
  tell.current = onTerminal;
  useEffect(() => {
    const started = followRun(runId, ({ status, outcome }) => tell.current(status, outcome ?? undefined));
    setFollowed(started);
    // Runs when the panel goes or another run is shown, before that one is followed.
    return started.close;
  }, [runId]);
  return followed;
}

interface AnswersState {
  /** The id of the step whose answer is on its way. */
  sending: string | null;
  /**
   * Empty when there is nothing to tell.
   */
  failure: string;
  /** How often, by the step's id. */
  answered: Readonly<Record<string, number>>;
}

/** An answer that can't be sent stays in its field, and the person knows why. */
function useAnswers(runId: string, followed: FollowedRun | null) {
  const { t } = useTranslation();
  const [state, setState] = useState<AnswersState>({ sending: null, failure: '', answered: {} });
  const answer = async (stepId: string, response: unknown): Promise<void> => {
    // Takes away the message of an earlier attempt as well.
    setState((now) => ({ ...now, sending: stepId, failure: '' }));
    // Clears the mark only if it is still this step's. If 'name' settles after 'sure' was sent,
    // `sending` stays 'sure' and its controls stay disabled.
    const sent = (sending: string | null) => (sending === stepId ? null : sending);
    // A request that fails altogether is treated like a refusal without a reason, and so gets the
    // general text below.
    const result = await respondToStep(runId, stepId, response).catch(() => ({ ok: false, error: '' }));
    if (result.ok === false) {
      const failure = result.error || t('workflow.unsent');
      // The kept answer is not forgotten and the count stays, so the widget is not remounted and
      // what was typed remains.
      return setState((now) => ({ ...now, sending: sent(now.sending), failure }));
    }
    // Must come before the count goes up: the new key mounts a fresh widget, which would otherwise
    // read the old answer from the storage.
    forgetAnswer(`${runId}/${stepId}`);
    // Awaited before the mark is cleared, so that the question just answered can't be sent again
    // before the run has been read.
    await followed?.look();
    // The count is part of the widget's key: 'name 0' becomes 'name 1', and a step that is asked
    // again starts with empty state.
    setState(({ sending, failure, answered }) => ({
      sending: sent(sending),
      failure,
      answered: { ...answered, [stepId]: (answered[stepId] ?? 0) + 1 },
    }));
  };
  return { ...state, answer };
}

/** Whoever answers by keyboard goes on in the next question. */
function useFocusOnNew(asked: string | undefined): RefObject<HTMLElement | null> {
  const section = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another question stands there.
  useEffect(() => {
    // Someone who is already in the section, perhaps typing, is not moved to its first control.
    if (section.current?.contains(document.activeElement)) return;
    // Does nothing while the service is at work, as the section then has no control.
    section.current?.querySelector<HTMLElement>('input, textarea, select, button')?.focus();
  }, [asked]);
  return section;
}

/**
 * The bar counts the steps that are behind: at the second of four, `at` is 1, the bar stands at
 * 25% and the text says step 2 of 4. A found step means `of` is at least 1, so nothing is divided
 * by zero.
 */
function RunLine({ run, at, of }: { run: WorkflowRun; at: number; of: number }): ReactNode {
  const { t } = useTranslation();
  return (
    <span className="wf-line">
      <span style={statusBadge(run.status)}>{statusLabel(run.status, t)}</span>
      {at >= 0 && !isOver(run.status) && (
        <>
          <span className="wf-bar" aria-hidden="true">
            <span style={{ width: `${(100 * at) / of}%` }} />
          </span>
          {t('workflow.step', { step: at + 1, of })}
        </>
      )}
    </span>
  );
}

const SHOWN_FROM_S = 5;

/** How long the service has been busy with this step, once people begin to wonder. */
function WorkClock({ events }: { events: readonly RunEvent[] }): ReactNode {
  const { t } = useTranslation();
  // The latest start counts, as earlier steps have left theirs in the list. Without one there is
  // no time, and nothing is shown.
  const seconds = useElapsed(events.findLast(({ kind }) => kind === 'STEP_STARTED')?.at);
  return seconds !== undefined && seconds >= SHOWN_FROM_S ? (
    <p className="wf-quiet">{t('workflow.elapsed', { seconds })}</p>
  ) : null;
}
