// Work that takes much of the computer.

/** So many pieces of it are done at once; the others wait, first come, first served. */
export function turns(atOnce: number): <T>(work: () => Promise<T>) => Promise<T> {
  const working = new Set<Promise<unknown>>();
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const began = last.then(async () => {
      while (working.size >= atOnce) await Promise.race(working);
      const done = work();
      const settled = done
        .then(
          () => {},
          () => {},
        )
        .finally(() => working.delete(settled));
      working.add(settled);
      return { done };
    });
    last = began.catch(() => {});
    return began.then(({ done }) => done);
  };
}
