// What is told often, such as answers that come one after another, needn't be asked about each time.

export interface Gathered {
  /** Reads at once. What is wished for soon after a read is read together, when the time is over. */
  wish(): void;
  end(): void;
}

export function gathered(read: () => unknown, everyMs: number): Gathered {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isWished = false;
  const now = (): void => {
    isWished = false;
    timer = setTimeout(() => {
      timer = undefined;
      if (isWished) now();
    }, everyMs);
    read();
  };
  return {
    wish() {
      if (timer === undefined) now();
      else isWished = true;
    },
    end: () => clearTimeout(timer),
  };
}
