// A hidden page takes each answer whole, and would wait for all of a film to show its first picture: it gets a part at a time.
import { baseName } from '#shared/files/local-key.ts';
import { fileAnswer } from '../local-api/file-answer.ts';
import type { LocalStore } from '../workspace/local-store.ts';

const PART_BYTES = 2 ** 20;

/** From where the range of a request begins; null on any failure. */
export async function readPart(store: LocalStore, rel: string, range: string): Promise<Response | null> {
  const from = Number(/^bytes=(\d+)-/.exec(range)?.[1] ?? 0);
  const part = `bytes=${from}-${from + PART_BYTES - 1}`;
  try {
    const { path, facts } = await store.fileAt(rel);
    const answer = await fileAnswer({ path, facts, name: baseName(rel) }, (name) =>
      name === 'range' ? part : null,
    );
    return new Response(answer.body, answer);
  } catch {
    return null;
  }
}
