// The picture of a file among which the person looks for theirs; its extension, where it has none.
import { type ReactNode, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { rowThumbsFor, type ThumbSource } from '../results/pictures/row-thumbs.ts';
import { ThumbPic } from '../results/pictures/thumb-pic.tsx';

export type ThumbnailOf = (ref: string, atS?: number) => Promise<string | null>;

/**
 * One to five letters or digits of any script after the last dot. "a.heic" gives "heic", while
 * "notes.backup" has six and gives nothing.
 */
const EXTENSION = /\.([\p{L}\p{N}]{1,5})$/u;
const LABEL_MAX = 4;
/**
 * Held by the identity of the function, so a caller that makes a new one on each render would get
 * a new source each time. An entry doesn't keep its function alive.
 */
const sources = new WeakMap<ThumbnailOf, ThumbSource>();

export function FindThumb({ thumbnail, row }: { thumbnail: ThumbnailOf; row: FindRow }): ReactNode {
  const [isNone, setNone] = useState(false);
  const { ref, name, kind = '', look } = row;
  const source = thumbSourceOf(thumbnail);
  return (
    <span className="sm-find-pic">
      <ThumbPic
        source={source}
        cache={rowThumbsFor(source)}
        fileRef={ref}
        atS={look?.moment?.atS}
        hints={{ name, kind, screenshot: look?.screenshot }}
        onNone={() => setNone(true)}
        onPaint={() => setNone(false)}
      />
      {isNone && <small>{extensionLabel(name, kind)}</small>}
    </span>
  );
}

/**
 * A name without an extension falls back to its kind. Capitals come before the cut, since a letter
 * can grow into two on the way; "page.xhtml" ends up as "XHTM".
 */
export function extensionLabel(name: string, kind = ''): string {
  return (EXTENSION.exec(name)?.[1] ?? kind).toUpperCase().slice(0, LABEL_MAX);
}

/** The same one each time, and so with the same pictures. */
function thumbSourceOf(thumbnail: ThumbnailOf): ThumbSource {
  const known = sources.get(thumbnail);
  if (known) return known;
  const made: ThumbSource = { thumbnail: (ref, { atS } = {}) => thumbnail(ref, atS) };
  sources.set(thumbnail, made);
  return made;
}
