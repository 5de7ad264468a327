// The thread in which one archive is unpacked, so that the window stays usable whatever the archive holds.
import { problemOf } from '../../file-problem.ts';
import { unpack } from './unpack.ts';

self.onmessage = ({ data }: MessageEvent<Uint8Array>) => {
  try {
    const parts = unpack(data);
    self.postMessage(parts, { transfer: [...new Set(Object.values(parts).map(({ buffer }) => buffer))] });
  } catch (error) {
    self.postMessage(problemOf(error));
  }
};
