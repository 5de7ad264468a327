// The part of a film that a hidden page asks for, to show its first picture.
import { baseName } from '#shared/files/local-key.ts';
import { fileAnswer } from '../local-api/file-answer.ts';
import type { LocalStore } from '../workspace/local-store.ts';

/** `range` is the request's header. Null on any failure. */
export async function readPart(store: LocalStore, rel: string, range: string): Promise<Response | null> {
  try {
    const { path, facts } = await store.fileAt(rel);
    const answer = await fileAnswer({ path, facts, name: baseName(rel) }, (name) =>
      name === 'range' ? range : null,
    );
    return new Response(answer.body, answer);
  } catch {
    return null;
  }
}
