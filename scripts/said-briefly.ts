/**
 * For what a screen says for a moment only. It is looked for from before the press: on a busy machine the moment may have passed when the
 * press is reported. An `expect` begins to look once somebody waits for it.
 */
export async function saidBriefly(look: PromiseLike<unknown>, press: () => Promise<unknown>): Promise<void> {
  await Promise.all([look, press()]);
}
