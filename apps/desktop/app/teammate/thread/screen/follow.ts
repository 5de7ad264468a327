// What has come to a thread is brought in sight.

const SPARE = 24;
const EDGE = 12;

/** `arrivalKey`: the row that has just come, as its `data-k` has it. Without one, a log that was at its end stays there. */
export function follow(log: HTMLElement | null, arrivalKey: string | null, wasNearEnd: boolean): void {
  if (!log) return;
  const row = arrivalKey ? log.querySelector(`[data-k="${CSS.escape(arrivalKey)}"]`) : null;
  if (!row) {
    if (wasNearEnd) log.scrollTop = log.scrollHeight;
    return;
  }
  const { top, height } = row.getBoundingClientRect();
  const start = top - log.getBoundingClientRect().top - log.clientTop + log.scrollTop;
  const fits = height <= log.clientHeight - SPARE;
  // One that is too tall is read from its beginning.
  log.scrollTop = fits ? start + height + EDGE - log.clientHeight : start - EDGE;
}
