// A choice of several files: the parts of one set, or alternatives of which the asker keeps one.
import { isTrustHead } from '../chain/entry.ts';
import { isRev, SHA_RE } from '../patterns.ts';
import type { ChoiceRef, ChoiceV2Plaintext, UvProof } from '../records/offers.ts';
import { exactRecord } from './exact-record.ts';
import { CHOICE_V2_OWN_PLAIN_BYTES, CHOICE_V2_PLAIN_BYTES, padTo } from './padding.ts';

export const CHOICE_V2_MAX_REFS = 100;
const V2_REF_MAX = 64;

/** The claim names all chosen refs, joined by commas. */
const CLAIM_REF_MAX = CHOICE_V2_MAX_REFS * (V2_REF_MAX + 1);
/**
 * In characters of JSON. The texts that cleanUvProof accepts can add up to 9,300 (four of 200, a
 * ref of 6,500, then 400, 600 and 1,000), which leaves 940 for key names, quotes and escapes.
 */
const UV_PROOF_MAX = 10_240;

/** Null for a list with anything in it that is no reference, or that is in it twice. */
export function cleanChoiceRefs(raw: unknown): ChoiceRef[] | null {
  if (!Array.isArray(raw) || !raw.length || raw.length > CHOICE_V2_MAX_REFS) return null;
  const refs = new Map<string, ChoiceRef>();
  for (const each of raw) {
    const { ref, sha256 = '' } = exactRecord(each, ['ref', 'sha256']) ?? {};
    // One bad or repeated ref refuses the whole list, so a caller gets all that was chosen or
    // nothing. A missing sha256 is tested as an empty string, which leaves the decision to SHA_RE.
    if (!isChoiceRef(ref) || typeof sha256 !== 'string' || !SHA_RE.test(sha256) || refs.has(ref)) return null;
    refs.set(ref, { ref, sha256 });
  }
  // A Map keeps the order of insertion, so the refs come back in the order in which they were
  // given.
  return [...refs.values()];
}

export function isChoiceRef(ref: unknown): ref is string {
  return typeof ref === 'string' && ref !== '' && ref.length <= V2_REF_MAX && !/[\u0000-\u001f]/.test(ref);
}

export function cleanUvProof(raw: unknown): UvProof | null {
  // Object() turns null and undefined into an empty object, so destructuring can't throw. Unlike
  // with exactRecord, unknown keys are not refused here: they are dropped when the proof is
  // rebuilt.
  const { claim, sig, authenticatorData, clientDataJSON } = Object(raw) as Record<string, unknown>;
  const { askId, targetId, ref, nonce, at } = Object(claim) as Record<string, unknown>;
  // Types and lengths are all that is checked; verifying the signature is left to others.
  if (![askId, targetId, nonce, at].every((text) => isText(text, 200)) || !isText(ref, CLAIM_REF_MAX))
    return null;
  if (!isText(sig, 400)) return null;
  if (authenticatorData !== undefined && !isText(authenticatorData, 600)) return null;
  if (clientDataJSON !== undefined && !isText(clientDataJSON, 1000)) return null;
  const proof = {
    claim: { askId, targetId, ref, nonce, at },
    sig,
    ...(authenticatorData !== undefined && { authenticatorData }),
    ...(clientDataJSON !== undefined && { clientDataJSON }),
  } as UvProof;
  return JSON.stringify(proof).length > UV_PROOF_MAX ? null : proof;
}

export interface ChoiceV2 extends Omit<ChoiceV2Plaintext, 'v' | 'rulesGen' | 'whole' | 'own'> {
  rulesGen?: number;
  whole?: boolean;
  own?: boolean;
}

/** Of a fixed size, which is larger for one of the person's own devices: it may carry an unlock. */
export function choiceV2Plaintext(choice: ChoiceV2): Uint8Array<ArrayBuffer> {
  const { rev, mode, rulesGen, whole, askId, targetId, from, head } = choice;
  // Bad input throws on this side, whereas the parsers answer it with null.
  const refs = cleanChoiceRefs(choice.refs) ?? refused('refs');
  if (!isRev(rev) || (rulesGen !== undefined && !isRev(rulesGen))) refused('rev');
  if (mode !== 'item' && mode !== 'option') refused('mode');
  // Only true is accepted, and only for "item"; an explicit false throws as well.
  if (whole !== undefined && !(whole === true && mode === 'item')) refused('whole');
  const uv = choice.uv && (cleanUvProof(choice.uv) ?? refused('uv'));
  if (head && !isTrustHead(head)) refused('head');
  // A proof or a head makes the choice "own" even if the caller didn't say so, and with that it
  // gets the larger size.
  const own = choice.own === true || Boolean(uv) || Boolean(head);
  // A missing rulesGen is written as 0, which is also what parseChoice assumes when it finds none.
  const record = {
    v: 2,
    rev,
    refs,
    mode,
    rulesGen: rulesGen ?? 0,
    ...(whole && { whole }),
    ...(askId !== undefined && { askId }),
    ...(targetId !== undefined && { targetId }),
    ...(from !== undefined && { from }),
    ...(uv && { uv }),
    ...(own && { own }),
    ...(head && { head: { seq: head.seq, hash: head.hash } }),
  };
  return padTo(record, own ? CHOICE_V2_OWN_PLAIN_BYTES : CHOICE_V2_PLAIN_BYTES, 'teammate-choice-v2');
}

/**
 * The return type never lets it stand behind ??, where the compiler then drops null from the
 * result.
 */
function refused(what: string): never {
  throw new Error(`teammate-choice-v2: bad ${what}`);
}

/**
 * An empty string passes. It doesn't narrow the type, which is why cleanUvProof needs its cast.
 */
const isText = (value: unknown, most: number) => typeof value === 'string' && value.length <= most;
