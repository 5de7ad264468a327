// A tip can be looked at by the address, such as "?tips=preview&tip=chat&variant=docked&scene=still".
import { TIPS } from './catalogue.ts';
import type { TipKey } from './tip.ts';

export interface TipPreview {
  key: TipKey;
  docked: boolean;
  /** Its scene stands still. */
  still: boolean;
}

export function readPreview(): TipPreview | null {
  try {
    const query = new URLSearchParams(location.search);
    const key = query.get('tip') ?? '';
    if (query.get('tips') !== 'preview' || !Object.hasOwn(TIPS, key)) return null;
    return {
      key: key as TipKey,
      docked: query.get('variant') === 'docked',
      still: query.get('scene') === 'still',
    };
  } catch {
    return null;
  }
}
