// What the shell does around an open page comes with the first one, not with the first screen.

/** Says how it is loaded and started. */
export function providePageWork(how: () => Promise<void>): void {
  load = how;
  begun = null;
}

/** Settles when the shell can take in what happens in a page. */
export function beginPageWork(): Promise<void> {
  begun ??= load().catch((error) => {
    begun = null;
    throw error;
  });
  return begun;
}

let load = async () => {};
let begun: Promise<void> | null = null;
