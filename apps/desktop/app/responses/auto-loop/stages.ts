// What is shown of a run: its four stages with what each has brought, and why a run has failed.
import type { Translate } from '../../core/words/translate.ts';
import type { LoopReceipt } from './engine.ts';

/**
 * `result` is left out until the stage has something to show, while `done` depends on the receipt
 * alone, so a stage can be done without a result.
 */
export interface Stage {
  title: string;
  subtitle: string;
  result?: string;
  done: boolean;
}

/** How many of a quiz's questions mark themselves, and how many are answered in one's own words. */
export interface Composition {
  closed: number;
  open: number;
}

/**
 * Works without a receipt too: then no stage is done and none has a result.
 */
export function buildStages(t: Translate, composition: Composition | null, receipt?: LoopReceipt): Stage[] {
  const { submitted, avgPercent, graded, weakest, createdPage, stepsDone = [] } = receipt ?? {};
  // The average is preferred, rounded to whole per cent, so 73.6 shows as 74%. Without one, the
  // count of graded answers stands in, if there is one.
  const marks =
    typeof avgPercent === 'number'
      ? t('autoLoop.stage2.resultAvg', { pct: `${Math.round(avgPercent)}%` })
      : graded && t('autoLoop.stage2.resultGraded', graded);
  // The place in this list is the step number of the engine. It picks the translation keys,
  // counted from 1, and is looked up in `stepsDone`, so the order must stay.
  const results = [
    typeof submitted === 'number' ? t('autoLoop.stage1.result', { count: submitted }) : undefined,
    marks,
    weakest,
    createdPage,
  ];
  return results.map((result, i) => ({
    title: t(`autoLoop.stage${i + 1}.title`),
    subtitle: i === 1 ? stepTwoSubtitle(t, composition) : t(`autoLoop.stage${i + 1}.subtitle`),
    ...(result !== undefined && { result }),
    done: stepsDone.includes(i),
  }));
}

/**
 * An unknown composition reads like a quiz without open questions. Open 2 and closed 3 give the
 * mixed text; closed 0 gives the open one.
 */
function stepTwoSubtitle(t: Translate, composition: Composition | null): string {
  if (!composition || composition.open === 0) return t('autoLoop.stage2.subtitle');
  return t(composition.closed === 0 ? 'autoLoop.stage2.subtitleOpen' : 'autoLoop.stage2.subtitleMixed');
}

/**
 * From the codes that end a run to the last part of a translation key. Several codes may share a
 * text, as `no-analysis` and `analysis-not-ready` do.
 */
const ERROR_TEXTS = new Map([
  ['no-runtime', 'noRuntime'],
  ['no-entries', 'noQuestions'],
  ['page-changed', 'pageChanged'],
  ['no-write-source', 'noWriteSource'],
  ['save-failed', 'saveFailed'],
  ['no-bound-fields', 'noFields'],
  ['walk-stalled', 'walkStalled'],
  ['walk-exhausted', 'walkLong'],
  ['no-submit-control', 'noSubmit'],
  ['submit-failed', 'noSubmit'],
  ['console-not-open', 'noConsole'],
  ['analysis-failed', 'analysis'],
  ['analysis-did-not-start', 'analysis'],
  ['analysis-timeout', 'analysisSlow'],
  ['no-analysis', 'needAnalysis'],
  ['analysis-not-ready', 'needAnalysis'],
  ['create-pages-failed', 'createPages'],
]);

/**
 * `code` may also be the message of any exception, since `execute` passes those on unchanged. What
 * isn't in the map gets the generic text, so raw messages don't reach the screen through here.
 */
export function autoLoopErrorText(t: Translate, code: string): string {
  return t(`autoLoop.err.${ERROR_TEXTS.get(code) ?? 'generic'}`);
}
