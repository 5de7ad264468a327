/**
 * How long until it is there. A test tool's own waits look only twice a second after a while, which a measure of tenths of a second
 * can't bear.
 */
export async function untilThere(what: string, isThere: () => Promise<boolean>): Promise<number> {
  const began = performance.now();
  while (performance.now() - began < 30_000) {
    if (await isThere()) return performance.now() - began;
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
  throw new Error(`${what} never came`);
}
