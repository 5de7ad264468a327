/** Fails with a `TimeoutError` when the work takes longer. By itself, the work goes on: whoever can end it does so then. */
export async function inTime<T>(mostMs: number, work: Promise<T>): Promise<T> {
  const { promise: late, reject } = Promise.withResolvers<never>();
  const timer = setTimeout(() => reject(new DOMException('This took too long', 'TimeoutError')), mostMs);
  try {
    return await Promise.race([work, late]);
  } finally {
    clearTimeout(timer);
  }
}
