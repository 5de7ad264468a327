// A device asks its person's computers to look again, with more words.
import { TEAMMATE_LIMITS } from '../../crypto/teammate-limits.ts';
import { cutWhole } from '../../text/cut-whole.ts';
import { oneLine } from '../../text/one-line.ts';
import { isTrustHead } from '../chain/entry.ts';
import { isId, isRev, UNSAFE } from '../patterns.ts';
import type { LookPlaintext } from '../records/offers.ts';
import { recordIn } from './exact-record.ts';
import { jsonBytes } from './padding.ts';

/**
 * Without the g flag, replace would change only the first match. It is a separate RegExp because a
 * global one remembers its lastIndex between calls of test().
 */
const EACH_UNSAFE = new RegExp(UNSAFE.source, 'g');

/** Empty when there is nothing to look for. */
export function cleanLookWords(words: unknown): string {
  if (typeof words !== 'string') return '';
  // Trimmed last, since the cut can leave a space at the end.
  return cutWhole(oneLine(words.replace(EACH_UNSAFE, ' ')), TEAMMATE_LIMITS.lookWordsMax).trim();
}

/** Of a fixed size; the words are shortened where they don't fit. */
export function lookPlaintext({
  askId,
  targetId,
  words,
  seq,
  from,
  head,
}: Omit<LookPlaintext, 'v'>): Uint8Array<ArrayBuffer> {
  if (head && !isTrustHead(head)) throw new Error('teammate-look: bad head');
  const size = TEAMMATE_LIMITS.lookPlainBytes;
  let fitting = cleanLookWords(words);
  for (;;) {
    const record = {
      v: 1,
      askId,
      targetId,
      words: fitting,
      seq,
      from,
      ...(head && { head: { seq: head.seq, hash: head.hash } }),
    };
    // Counted in bytes. Each "0" of the pad is one byte, so the room left is also the number of
    // pad characters.
    const room = size - jsonBytes(record).length;
    if (room >= 0) return jsonBytes(record, '0'.repeat(room));
    if (!fitting) throw new Error('teammate-look: binding too long to pad');
    // Spreading splits by code points, so an emoji goes as a whole and not by half. Each round
    // drops at least one, so the loop ends with words that fit, or throws once none are left.
    fitting = [...fitting].slice(0, -1).join('').trim();
  }
}

export function parseLook(bytes: Uint8Array | null | undefined): LookPlaintext | null {
  const { v, askId, targetId, words, seq, from, head } = recordIn(bytes, TEAMMATE_LIMITS.lookPlainBytes) ?? {};
  if (v !== 1 || !isId(askId) || !isId(targetId) || !isRev(seq) || !isId(from)) return null;
  if (head !== undefined && !isTrustHead(head)) return null;
  // The words are cleaned again on arrival, whatever the sender did. Words that are no string
  // become empty and don't refuse the request.
  return { v, askId, targetId, words: cleanLookWords(words), seq, from, ...(head && { head }) };
}
