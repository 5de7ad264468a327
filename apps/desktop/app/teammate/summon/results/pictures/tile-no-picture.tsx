// What stands in for a file's picture, and the note that says where the file is.
import type { ReactNode } from 'react';
import { kindFamily } from '#shared/teammate/words/kind-family.ts';
import { FamilyGlyph } from '../../../thread/candidates/kind-glyph.tsx';
import './pictures.css';
import type { ThumbSource } from './row-thumbs.ts';
import { usePlace } from './use-place.ts';

export interface TileNoPictureProps {
  name: string;
  kind: string | undefined;
  source: Pick<ThumbSource, 'where'> | undefined;
  fileRef: string;
}

export function TileNoPicture({ name, kind, source, fileRef }: TileNoPictureProps): ReactNode {
  // Null until the place is known, or where there is none: the sign and the name then stand alone.
  const place = usePlace(source, fileRef);
  return (
    <span className="sm-no-pic">
      <FamilyGlyph family={kindFamily(kind, name)} size={20} />
      <span dir="auto">{name}</span>
      {place && <small dir="auto">{place}</small>}
    </span>
  );
}

export interface PlaceNoteProps {
  source: Pick<ThumbSource, 'where'> | undefined;
  fileRef: string;
  asking?: boolean;
  /** In front of the place. */
  lead?: string;
}

/**
 * Left out, `asking` counts as true in `usePlace`. False holds the question back, but a place
 * already learned for this file stays on show.
 */
export function PlaceNote({ source, fileRef, asking, lead = '' }: PlaceNoteProps): ReactNode {
  const place = usePlace(source, fileRef, asking);
  // The lead hangs on the place as well, so no joining words are left in front of nothing.
  return (
    place && (
      <>
        {lead}
        <bdi>{place}</bdi>
      </>
    )
  );
}
