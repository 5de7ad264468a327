// The pictures of what is sent: one file, or a fan of the first ones of a set.
import { type ReactNode, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { kindFamily } from '#shared/teammate/words/kind-family.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { FamilyGlyph } from '../../thread/candidates/kind-glyph.tsx';
import { ClipMark, clipKindOf } from '../results/clip-mark.tsx';
import { rowThumbsFor } from '../results/pictures/row-thumbs.ts';
import { ThumbPic } from '../results/pictures/thumb-pic.tsx';
import { TileNoPicture } from '../results/pictures/tile-no-picture.tsx';
import './send-pic.css';

export interface FilePicProps {
  row: FindRow;
  host: Pick<TeammateHost, 'mine'>;
  /** Whether a clip is marked as one. */
  marked?: boolean;
  /** It stands by itself: without a picture, it says which file it is. */
  isTile?: boolean;
}

/** Fills no more than a square. Without a picture, the sign of its kind. */
export function FilePic({ row, host: { mine }, marked = true, isTile }: FilePicProps): ReactNode {
  const { ref, name, kind, modifiedAt, screenshot } = row;
  const [isNone, setNone] = useState(!mine);
  return (
    <span className="sm-send-pic">
      {isNone &&
        (isTile ? (
          <TileNoPicture name={name} kind={kind} source={mine} fileRef={ref} />
        ) : (
          <FamilyGlyph family={kindFamily(kind, name)} size={18} />
        ))}
      {mine && (
        <ThumbPic
          source={mine}
          cache={rowThumbsFor(mine)}
          fileRef={ref}
          {...(modifiedAt && { version: modifiedAt })}
          hints={{ name, kind, screenshot }}
          atOnce
          onNone={() => setNone(true)}
          onPaint={() => setNone(false)}
        />
      )}
      {marked && !isNone && <ClipMark row={row} silent />}
    </span>
  );
}

const FAN = 3;

/** Clips first: only the foremost is marked as one. */
export function Fan({ rows, host }: { rows: readonly FindRow[]; host: Pick<TeammateHost, 'mine'> }): ReactNode {
  const isClip = (row: FindRow) => clipKindOf(row) === 'video';
  const first = rows.slice(0, FAN).sort((a, b) => Number(isClip(b)) - Number(isClip(a)));
  return (
    <span className="sm-fan" aria-hidden="true">
      {first.map((row, at) => (
        <FilePic key={row.ref} row={row} host={host} marked={at === 0} />
      ))}
    </span>
  );
}
