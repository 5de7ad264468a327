// An ask that names a kind gets that kind: no photo of a screen for "screenshots". Only when there is none, what comes nearest.
import { askIntent } from '#shared/asks/request/ask-intent.ts';
import { parseRequest } from '#shared/asks/request/parse-request.ts';
import type { PhoneHit } from '../native/photo-records.ts';

export type AskedKind = 'photo' | 'video' | 'screenshot';

export interface GatedHits {
  hits: PhoneHit[];
  /** The kind that was asked for, when none was found and others are shown. */
  missed?: AskedKind;
}

export function phoneKindGate(hits: PhoneHit[], query: string): GatedHits {
  const asked = askedKind(query);
  if (!asked || hits.length === 0) return { hits };
  const isPlaced = asked !== 'screenshot' && hits.some(({ why }) => why.includes('place'));
  const right = hits.filter((hit) => isKind(hit, asked) && !(isPlaced && isTextOnly(hit)));
  if (right.length > 0) return { hits: right };
  const near = hits.filter(
    (hit) => !isKind(hit, asked) && (asked === 'screenshot' || (!isShot(hit) && !isTextOnly(hit))),
  );
  return near.length > 0 ? { hits: near, missed: asked } : { hits: [] };
}

function askedKind(query: string): AskedKind | null {
  try {
    return askIntent(parseRequest(query)).visualKind;
  } catch {
    return null;
  }
}

const isShot = ({ kind, screenshot }: PhoneHit): boolean => kind === 'photo' && screenshot === true;

function isKind(hit: PhoneHit, asked: AskedKind): boolean {
  if (asked === 'video') return hit.kind === 'video';
  return hit.kind === 'photo' && isShot(hit) === (asked === 'screenshot');
}

/** Something is written on it, and no more is known. */
function isTextOnly({ why }: PhoneHit): boolean {
  return why.length > 0 && why.every((reason) => reason === 'text' || reason === 'kind');
}
