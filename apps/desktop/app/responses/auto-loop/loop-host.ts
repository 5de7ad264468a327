// Puts together what a run works with: the open page, its responses screen, and the making of pages.
import { createLogger } from '../../core/log/logger.ts';
import type { Store } from '../../core/store.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { analysisStarter } from '../analysis/analysis-starter.ts';
import { autoLoopBridge } from '../screen/loop-bridge.ts';
import { cohortEntries, compositionOf } from './cohort.ts';
import type { InspectedPage, LoopHost } from './engine.ts';
import { loopConsole } from './loop-console.ts';
import type { LoopPage } from './loop-page.ts';
import type { LoopRun } from './loop-state.ts';

/**
 * Holds for each wait in `until`, the one for the analysis starter included, so both fail with
 * `console-not-open`.
 */
const CONSOLE_WAIT_MS = 10_000;
const log = createLogger('auto-loop');

/**
 * `tell` passes on what the engine's events don't carry: the composition of the quiz and the way
 * to open the new page.
 */
export function loopHost(page: LoopPage, tell: (part: Partial<LoopRun>) => void): LoopHost {
  // Spread first below, so the members written out after it win over any of the same name. It
  // supplies what they leave out, such as `gradingProgress` and `analysisStatus`.
  const bridge = autoLoopBridge(page.base, t);
  const openConsole = async (): Promise<void> => {
    // A console already showing this page isn't opened again. One that shows another scope is
    // asked to change, and the wait ends when the bases match.
    if (loopConsole.get()?.base !== page.base) page.openConsole();
    await until(loopConsole, (shown) => shown?.base === page.base);
  };
  return {
    ...bridge,
    t,
    openConsole,
    log: (message, detail) => log.warn(message, detail),
    inspect: async () => (await page.ask('inspect')) as InspectedPage,
    async cohortEntries(...asked) {
      const entries = await cohortEntries(...asked);
      // Told before the first save, so the stages can describe the marking while answers are still
      // going in.
      tell({ composition: compositionOf(entries) });
      return entries;
    },
    async saveEntry(alias, entry, expectWriteKey) {
      // `entry` is spread last, so an `assessmentId` of its own would replace the alias.
      const payload = { alias, entry: { assessmentId: alias, ...entry }, expectWriteKey };
      return (await page.ask('save-entry', payload)) as { ok: boolean; error?: string };
    },
    async openAnalysisTab() {
      // The person may have gone elsewhere since the results step. This also makes sure that the
      // store holds a console before `openTab` is called on it.
      await openConsole();
      loopConsole.get()!.openTab('analysis');
      await until(analysisStarter, (start) => start !== null);
    },
    analysisPrompt: () =>
      'What this class has missed. Find the questions that were not understood, by how many, and with which mistake. ' +
      'End with what should be taught again, and how.',
    async runAnalysis(prompt) {
      // Read again at the time of use, since the store may have gone back to null after the tab
      // was opened.
      const start = analysisStarter.get();
      if (!start) throw new Error('analysis-did-not-start');
      return { runId: await start(prompt) };
    },
    async createPages(report) {
      const made = await page.createPages(report);
      tell({ openCreated: made.open });
      return made;
    },
  };
}

/** Fails when the screen doesn't come. */
function until<Value>(store: Store<Value>, isSo: (value: Value) => boolean): Promise<void> {
  return new Promise((resolve, reject) => {
    // The store may be in the wanted state already, and then no change might come to wake the
    // subscription.
    if (isSo(store.get())) return resolve();
    // Whichever comes first, the timer or the store, removes the other before settling.
    const end = (settle: () => void) => () => {
      clearTimeout(timer);
      stop();
      settle();
    };
    const timer = setTimeout(
      end(() => reject(new Error('console-not-open'))),
      CONSOLE_WAIT_MS,
    );
    const stop = store.subscribe(() => isSo(store.get()) && end(resolve)());
  });
}
