// What stands at the head of a found file: its small picture, or the sign for its kind.
import { type ReactNode, useEffect, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { type KindFamily, kindFamily } from '#shared/teammate/words/kind-family.ts';
import { FamilyGlyph } from '../../../thread/candidates/kind-glyph.tsx';
import { ClipMark } from '../clip-mark.tsx';
import { rowThumbsFor, thumbKey } from '../pictures/row-thumbs.ts';
import { ThumbPic } from '../pictures/thumb-pic.tsx';

/** Whoever types on, or scrolls by, wants no pictures. */
const SETTLE_MS = 120;
/**
 * Other families keep their sign, and no picture is asked for.
 */
const DRAWN: ReadonlySet<KindFamily> = new Set(['image', 'video', 'pdf']);

export function RowFace({ row, mine }: { row: FindRow; mine: MineHost | undefined }): ReactNode {
  const { ref, name, kind, look, modifiedAt } = row;
  // Holds the key of the painted picture, not a mere yes: once the row shows another file or
  // version, the keys differ and `data-pic` goes at once.
  const [painted, setPainted] = useState('');
  const family = kindFamily(kind, name);
  const atS = look?.moment?.atS;
  // Made of the same three parts that `ThumbPic` is given below. If they differed, the look into
  // the cache would miss what was loaded.
  const key = thumbKey(ref, atS, modifiedAt);
  // A kept null counts as known too, so only a file nobody has asked about waits the 120 ms.
  const isSettled = useSettled(mine !== undefined && rowThumbsFor(mine).peek(key) !== undefined);
  return (
    <span className="sm-row-face" data-pic={painted === key || undefined}>
      <FamilyGlyph family={family} size={20} />
      {mine && isSettled && DRAWN.has(family) && (
        <ThumbPic
          source={mine}
          fileRef={ref}
          atS={atS}
          version={modifiedAt}
          hints={{ name, kind, screenshot: look?.screenshot }}
          onPaint={() => setPainted(key)}
          onNone={() => setPainted('')}
        />
      )}
      <ClipMark row={row} />
    </span>
  );
}

/**
 * `isKnown` matters at the first draw only. The timer runs once for each mounted row, so a row
 * that is later given another file is settled already.
 */
function useSettled(isKnown: boolean): boolean {
  const [isSettled, setSettled] = useState(isKnown);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(true), SETTLE_MS);
    // A row that goes before its time is up has asked for nothing, unless its picture was known.
    return () => clearTimeout(timer);
  }, []);
  return isSettled;
}
