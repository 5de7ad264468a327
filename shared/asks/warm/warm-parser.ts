// The general warm-up, of which there is one.

import { runSliced, type WarmReport } from './run-sliced.ts';
import { warmSteps } from './steps.ts';

let run: Promise<WarmReport> | undefined;
let isWarm = false;

/** Makes the readers of asks ready in idle time; whoever calls later joins the same run. */
export function warmParser(): Promise<WarmReport> {
  run ??= runSliced(warmSteps, {}, (report) => {
    isWarm = true;
    return report;
  });
  return run;
}

export function isParserWarm(): boolean {
  return isWarm;
}
