// Whatever a run opens, such as its watch for a stop or the cover over its page, is closed at its end, also when something
// fails that nobody has thought of.
//
//   await closedAtEnd(async (atEnd) => {
//     atEnd(followPage(page));
//     …
//   });

/** Takes how to close what was just opened. It is told how the run has ended; undefined when it broke off. */
export type AtEnd<End> = (close: (end?: End) => void) => void;

/** Settles as `work` does, once all is closed: what was opened last goes first. */
export async function closedAtEnd<End>(work: (atEnd: AtEnd<End>) => Promise<End>): Promise<End> {
  const closings: ((end?: End) => void)[] = [];
  let end: End | undefined;
  try {
    end = await work((close) => void closings.unshift(close));
    return end;
  } finally {
    for (const close of closings) close(end);
  }
}
