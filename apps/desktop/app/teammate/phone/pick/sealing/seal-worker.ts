// Seals files beside the page, one after the other.
import { errCode } from '#shared/crypto/err-code.ts';
import type { FileToSeal, SealedFile } from './seal-file.ts';

export type SealAnswer = { id: number } & (SealedFile | { failed: string });

// The library takes a moment: what comes meanwhile waits here.
let last: Promise<unknown> = import('./seal-file.ts');

self.onmessage = ({ data: { id, file } }: MessageEvent<{ id: number; file: FileToSeal }>) => {
  last = last.then(async () => {
    const { sealFile } = await import('./seal-file.ts');
    const answer = await sealFile(file).catch((error) => ({ failed: errCode(error) }));
    self.postMessage({ id, ...answer } satisfies SealAnswer);
  });
};
