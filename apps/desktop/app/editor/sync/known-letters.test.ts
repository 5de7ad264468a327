import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import type { KeptLetters } from '#shared/text/kept-letters.ts';
import { keptAfter } from './known-letters.ts';
import { lettersOf } from './letters.ts';

function idsIn(text: Y.Text): string[] {
  const idOf = lettersOf(text);
  return Array.from({ length: text.length }, (_, place) => JSON.stringify(idOf(place)));
}

test('of words that read alike, the very same letters are known again, whatever has been changed', () => {
  for (let seed = 1; seed <= 200; seed++) {
    let state = seed;
    const random = (below: number) => {
      state = (state * 48271) % 2147483647;
      return state % below;
    };
    const text = new Y.Doc().getText(SHARED_TEXT);
    text.insert(0, 'so so so so');
    const before = idsIn(text);
    let kept: KeptLetters[] = [{ was: 0, is: 0, length: text.length }];
    text.observe(({ delta }) => {
      kept = keptAfter(kept, delta);
    });
    for (let change = 0; change < 4; change++) {
      text.doc!.transact(() => {
        for (let step = random(3); step >= 0; step--) {
          const at = random(text.length + 1);
          if (random(2)) text.insert(at, 'so '.slice(random(3)));
          else text.delete(at, Math.min(random(4), text.length - at));
        }
      });
    }
    const now = idsIn(text);
    const found = kept.flatMap(({ was, is, length }) =>
      Array.from({ length }, (_, at) => [was + at, is + at] as const),
    );
    const there = now.flatMap((id, is) => (before.includes(id) ? [[before.indexOf(id), is] as const] : []));
    expect(found, `seed ${seed}`).toEqual(there);
    const isTorn = kept.some((run, at) => {
      const last = kept[at - 1];
      return last && last.was + last.length === run.was && last.is + last.length === run.is;
    });
    expect(isTorn, `seed ${seed}`).toBe(false);
  }
});
