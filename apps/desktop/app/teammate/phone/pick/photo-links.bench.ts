// The page goes on while a film is sealed for a link. The reference is the same page with nothing to do.
import { LINK_LIMITS, newLinkKey } from '#shared/crypto/link/link-key.ts';
import type { Measure } from '#shared/measure.ts';
import { uploadOriginals } from './originals.ts';
import { fileSources, pickedFiles } from './sources.ts';
import type { PickTransport } from './transport.ts';

export const measures: Measure[] = [
  {
    name: 'latest frame while an original of 50 MiB is sealed and sent, ms',
    async run() {
      const film = new File([new Uint8Array(LINK_LIMITS.fileBytesMax).fill(7)], 'a.mp4', { type: 'video/mp4' });
      const sources = fileSources(pickedFiles([film]));
      let sent = 0;
      const api: PickTransport = {
        json: async () => null,
        // As the program sends it: the bytes never pass through the page. Whatever is answered here will do.
        async put(_path, body) {
          await fetch('/nowhere', { method: 'PUT', body });
          sent += body.size;
        },
      };
      const seal = (id: string) => uploadOriginals({ id, key: newLinkKey(), sources, which: [0], api });
      // The worker and its library are fetched once.
      await seal('first');
      const began = performance.now();
      const ours = await latestFrame(seal('second'));
      const took = performance.now() - began;
      if (sent < 2 * LINK_LIMITS.fileBytesMax) throw new Error(`only ${sent} bytes were sent`);
      const reference = await latestFrame(new Promise((resolve) => setTimeout(resolve, took)));
      return { ours, reference, aim: { under: 50 } };
    },
  },
];

/** The longest time between two frames until it is done. */
async function latestFrame(done: Promise<unknown>): Promise<number> {
  let isDone = false;
  void done.finally(() => {
    isDone = true;
  });
  let last = performance.now();
  let latest = 0;
  while (!isDone) {
    await new Promise(requestAnimationFrame);
    const now = performance.now();
    latest = Math.max(latest, now - last);
    last = now;
  }
  await done;
  return latest;
}
