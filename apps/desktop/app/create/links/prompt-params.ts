// A link can carry a request: in plain words, packed, or by a name. It fills the composer and is never sent by itself.

import { cutWhole } from '#shared/text/cut-whole.ts';
import { isPromptSlug, resolvePromptId } from './named-prompt.ts';
import { decodePromptPayload } from './packed-prompt.ts';
import { MAX_PROMPT_CHARS } from './prompt-limits.ts';

export interface CapturedPromptParams {
  plain: string | null;
  packed: string | null;
  id: string | null;
}

/**
 * A `p` that is present wins even when empty, so "?p=&prompt=x" holds no plain words. The name is
 * put in lower case before it is tested; the packed value is passed on unread.
 */
export function capturePromptParams(search: string): CapturedPromptParams {
  try {
    const query = new URLSearchParams(search);
    const plain = (query.has('p') ? query.get('p') : query.get('prompt'))?.trim() ?? '';
    const id = query.get('p_id')?.trim().toLowerCase() ?? '';
    return {
      plain: cutWhole(plain, MAX_PROMPT_CHARS) || null,
      packed: query.get('p_enc') || null,
      id: isPromptSlug(id) ? id : null,
    };
  } catch {
    return { plain: null, packed: null, id: null };
  }
}

export function holdsPrompt({ plain, packed, id }: CapturedPromptParams): boolean {
  return Boolean(plain || packed || id);
}

export async function resolvePromptParams(
  captured: CapturedPromptParams,
  signal?: AbortSignal,
): Promise<string | null> {
  if (!holdsPrompt(captured)) return null;
  const { plain, packed, id } = captured;
  // Plain words make the name needless, so no lookup is sent that would count as a use. A packed
  // value is still read, since it may add to them.
  const [named, unpacked] = await Promise.all([
    id && !plain ? resolvePromptId(id, signal) : null,
    packed ? decodePromptPayload(packed) : null,
  ]);
  return combinePromptParts(plain ?? named ?? '', unpacked?.prompt ?? '') || null;
}

/** What a packed text only repeats isn't said twice. */
export function combinePromptParts(plain: string, packed: string): string {
  const [first, second] = [plain.trim(), packed.trim()];
  if (!first || !second) return cutWhole(first || second, MAX_PROMPT_CHARS);
  // Compared without white space but with case, and in one direction only: "a menu" followed by "a
  // menu with prices" keeps both, since the longer text isn't inside the shorter.
  const bare = (text: string) => text.replace(/\s+/g, '');
  const isRepeated = bare(first).includes(bare(second));
  // Cut after joining, so the blank line counts towards the limit and the end of the packed text
  // is lost first.
  return cutWhole(isRepeated ? first : `${first}\n\n${second}`, MAX_PROMPT_CHARS);
}
