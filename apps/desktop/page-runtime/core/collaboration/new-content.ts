/** A newer version of the page arrives while it is open, and takes the place of what is shown. */

/** How many bodies of collaborators have been put into this frame so far. */
export function remoteGeneration(): number {
  return 0;
}
