// How smoothly designs move past while those that fit are looked for, in the built program.
import type { Page } from 'playwright-core';
import { startSampleService } from '../e2e/sample-service.ts';

/**
 * Clicks through the sample service up to the last question, then traces what the page does after
 * Continue. Two performance marks split the trace: tasks before the first are the reference, tasks
 * between the two are the result. Both figures thus come from the same run on the same machine.
 */
export const measures = [
  {
    name: 'the longest task while the reel of designs turns, against opening the stream, ms',
    run: longestTask,
  },
];

/**
 * Each selector is also the name of its mark, which is how the trace events are found again.
 */
const BEGIN = '[data-testid="template-search-overlay"]';
/** The designs to choose from take its place. */
const END = '[data-lx-handover]';

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  ts: number;
  /** How long its thread worked on it, in microseconds. */
  tdur?: number;
}

async function longestTask() {
  const service = await startSampleService({ designWaitMs: 60_000 });
  try {
    const page = await service.open('ada', '/app/harbour/?view=files');
    await page.getByRole('main').getByRole('button', { name: 'New', exact: true }).last().click();
    await page.getByRole('menuitem', { name: 'Create with Vyr' }).click();
    await page.getByRole('textbox', { name: 'Say what you want' }).fill('A talk about our harbour');
    await page.getByTestId('request-send').click();
    const goOn = page.getByTestId('scope-question').getByRole('button', { name: 'Continue' });
    await goOn.waitFor();
    // Both watchers must be running before the click, or an element could appear unseen. The
    // awaits only cover starting them, not the elements' arrival.
    await markWhenThere(page, BEGIN);
    await markWhenThere(page, END);
    const browser = page.context().browser()!;
    await browser.startTracing(page, { categories: ['toplevel', 'blink.user_timing'] });
    await goOn.click();
    await page.getByTestId('template-kit-use').waitFor();
    const trace = JSON.parse((await browser.stopTracing()).toString()) as { traceEvents: TraceEvent[] };
    const [begin, end] = [BEGIN, END].map((mark) => trace.traceEvents.find(({ name }) => name === mark)!) as [
      TraceEvent,
      TraceEvent,
    ];
    // Only tasks on the thread that set the first mark count, which leaves out other processes and
    // helper threads. tdur is working time without waiting, turned from microseconds into
    // milliseconds: 62000 becomes 62.
    const longest = (isThen: (ts: number) => boolean) => {
      const tasks = trace.traceEvents.filter(
        ({ name, pid, tid, ts }) =>
          name.endsWith('RunTask') && pid === begin.pid && tid === begin.tid && isThen(ts),
      );
      return Math.max(...tasks.map(({ tdur = 0 }) => tdur / 1000));
    };
    // A task belongs to the span in which it starts, so one that is running when the overlay is
    // marked still counts towards the reference.
    return {
      ours: longest((ts) => ts > begin.ts && ts < end.ts),
      reference: longest((ts) => ts < begin.ts),
      aim: { under: 50 },
    };
  } finally {
    await service.end();
  }
}

function markWhenThere(page: Page, selector: string): Promise<void> {
  // look() returns at once and goes on by timer inside the page, so the mark comes some
  // milliseconds after the element, or later while the thread is busy.
  return page.evaluate((wanted) => {
    const look = () => {
      if (document.querySelector(wanted)) performance.mark(wanted);
      else setTimeout(look, 5);
    };
    look();
  }, selector);
}
