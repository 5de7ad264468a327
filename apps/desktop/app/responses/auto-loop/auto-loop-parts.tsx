// The auto-loop on the responses screen of a quiz: the button that offers it, and the strip on which its four stages are watched.
import { Check, X } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { aiCallOffered } from '../../core/ai/ai-gate.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { Meter } from '../../core/kit/figures/figures.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { HeaderPartProps } from '../screen/header-parts.ts';
import { COHORT_CALL } from './cohort.ts';
import { ChevronGlyph, FlaskGlyph, PageGlyph, StageGlyph, SubmitGlyph } from './glyphs.tsx';
import { loopConsole } from './loop-console.ts';
import type { LoopPage } from './loop-page.ts';
import { closeLoop, offerLoop, startLoop, stopLoop } from './loop-run.ts';
import { type LoopRun, loopRun } from './loop-state.ts';
import { autoLoopErrorText, buildStages } from './stages.ts';
import './auto-loop.css';

/**
 * Opens and closes the strip by way of the shared `loopRun` store, which `AutoLoopStrip` reads as
 * well; the two have no other link. A run that belongs to another `base` counts as closed here, so
 * a click offers the loop for this one.
 */
export function AutoLoopButton({ reading }: HeaderPartProps): ReactNode {
  const { t } = useTranslation();
  const isOpen = useStore(loopRun, (run) => run?.base === reading.base);
  // Stands after the hooks, since React needs the same hooks in the same order each time the
  // component is drawn.
  if (!aiCallOffered(COHORT_CALL)) return null;
  return (
    <Button
      testId="auto-loop-open"
      aria-pressed={isOpen}
      title={t('autoLoop.openTip')}
      onClick={() => (isOpen ? closeLoop() : offerLoop(reading.base))}
    >
      <FlaskGlyph />
      {t('autoLoop.open')}
    </Button>
  );
}

/**
 * Joins the loop to the screen it runs on. It lends `loopConsole` a way to open tabs for as long
 * as it is mounted, turns the filters to test answers once a run has sent some in, and draws the
 * stages if the run is of this `base`.
 */
export function AutoLoopStrip({ reading, openTab }: HeaderPartProps): ReactNode {
  const { base, host, changeFilters, reload } = reading;
  const run = useStore(loopRun);
  const latest = useRef(openTab);
  // The newest `openTab` is kept in a ref, so that the effect below depends on `base` alone. With
  // `openTab` among its dependencies, each new function would take the console away and set it
  // again, perhaps in the middle of a run.
  latest.current = openTab;
  useEffect(() => {
    loopConsole.set({ base, openTab: (id) => latest.current(id) });
    // Once the strip is gone its tabs can't be opened any more, so the console is withdrawn.
    return () => loopConsole.set(null);
  }, [base]);
  // The store holds one run for the whole program, which may be that of another quiz.
  const isOfThis = run?.base === base;
  // Undefined before the answers are in and again when the run has ended. The effect below
  // therefore acts when the number appears, not on a strip that is opened with an old receipt.
  const answersIn = isOfThis && run.isRunning ? run.receipt?.submitted : undefined;
  // The answers that have come are tests, and whoever asked for them sees them at once.
  useEffect(() => {
    // Asks for undefined and not for falsy: a receipt that says 0 still leads to a reload.
    if (answersIn === undefined) return;
    changeFilters({ includeTest: true });
    reload();
  }, [answersIn, changeFilters, reload]);
  return isOfThis && host.loopPage ? <LoopStages run={run} page={host.loopPage} /> : null;
}

/**
 * Draws a run from its state alone and keeps nothing itself; the buttons act through `startLoop`,
 * `stopLoop` and `closeLoop`, and the result comes back as a new `run`.
 */
export function LoopStages({ run, page }: { run: LoopRun; page: LoopPage }): ReactNode {
  const { t } = useTranslation();
  const { isRunning, step, beat, composition, receipt, error, wasStopped, openCreated } = run;
  // Stages exist without a receipt too, so the strip can show what will happen before the first
  // run. `step` counts from 0 like the index `i`. A stage that is done shows as done even while
  // `step` still points to it.
  const stages = buildStages(t, composition, receipt);
  // The receipt is the sign that a run was begun; it decides between the introduction and an
  // outcome, and between "run" and "run again".
  const hasRun = receipt !== undefined;
  // A run that failed or was stopped may leave a receipt as well, so the receipt alone doesn't
  // make it complete.
  const isComplete = hasRun && !isRunning && !error && !wasStopped;
  return (
    <section className="al-strip" aria-label={t('autoLoop.name')} data-testid="auto-loop">
      <ol>
        {stages.map(({ title, subtitle, result, done }, i) => (
          <li
            key={i}
            data-state={
              done ? 'done' : isRunning && step === i ? 'working' : error && step === i ? 'failed' : undefined
            }
            aria-current={isRunning && step === i ? 'step' : undefined}
          >
            <span className="al-glyph">
              {done ? <Check size={17} aria-hidden="true" /> : <StageGlyph i={i} />}
            </span>
            <span className="al-words">
              <strong>{title}</strong>
              <span dir="auto">{result ?? subtitle}</span>
            </span>
            {i < stages.length - 1 && (
              <span className="al-next">
                <ChevronGlyph />
              </span>
            )}
          </li>
        ))}
      </ol>
      <div className="al-foot">
        <p role={error ? 'alert' : 'status'} data-failed={Boolean(error) || undefined}>
          {isRunning && <span className="ds-spinner" aria-hidden="true" />}
          {isRunning && (beat?.label ?? t('autoLoop.beginning'))}
          {error && t('autoLoop.failed', { why: autoLoopErrorText(t, error) })}
          {wasStopped && t('autoLoop.stopped')}
          {isComplete && t('autoLoop.complete')}
          {!hasRun && !isRunning && t('autoLoop.lede')}
        </p>
        {isRunning && beat && beat.total > 1 && <Meter share={beat.done / beat.total} />}
        {openCreated && !isRunning && (
          <Button look="primary" testId="auto-loop-page" onClick={openCreated}>
            <PageGlyph />
            {t('autoLoop.openPage')}
          </Button>
        )}
        {/* The same button, so that the keyboard stays where it is. */}
        <Button
          key="run"
          look={isRunning || openCreated ? 'outline' : 'primary'}
          testId={isRunning ? 'auto-loop-stop' : 'auto-loop-run'}
          onClick={() => (isRunning ? stopLoop() : void startLoop(page))}
        >
          {!isRunning && <SubmitGlyph />}
          {t(isRunning ? 'autoLoop.stop' : hasRun ? 'autoLoop.runAgain' : 'autoLoop.run')}
        </Button>
        {!isRunning && (
          <IconButton label={t('common.close')} onClick={closeLoop}>
            <X size={16} />
          </IconButton>
        )}
      </div>
    </section>
  );
}
