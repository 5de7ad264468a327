// What stands at the head of a row: the file's picture where it lies on this device, otherwise the sign for its kind.
import { Eye } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { kindFamily } from '#shared/teammate/words/kind-family.ts';
import { ClipMark } from '../../../summon/results/clip-mark.tsx';
import { useNearViewport } from '../../../summon/results/pictures/near-viewport.ts';
import { FamilyGlyph } from '../../candidates/kind-glyph.tsx';
import { useOwnLook } from '../../candidates/own-look.tsx';
import type { ThreadEnv } from '../../thread-env.ts';

export interface RowTileProps {
  row: OfferCandidate;
  /** What the row is called. */
  title: string;
  env: ThreadEnv;
  /** What was asked for: a search in the opened file begins with it. */
  askText: string;
  /** The dock shows pictures. */
  showsFaces?: boolean;
}

/**
 * Counted in characters: the ending "numbers" is shown as "NUMBE".
 */
const LABEL_MAX = 5;

/**
 * Draws one of two tiles: a sign with a short label for a file this host doesn't own, or the
 * file's own look with a button to view it. Both carry the `tile` ref, so `useNearViewport` has an
 * element in either case.
 */
export function RowTile({ row, title, env, askText, showsFaces = true }: RowTileProps): ReactNode {
  const { host, t, say } = env;
  const tile = useRef<HTMLSpanElement>(null);
  const isNear = useNearViewport(tile);
  // A host without `ownsCandidate` owns nothing here, and every row gets the sign.
  const own = showsFaces && Boolean(host.ownsCandidate?.(row));
  // Called before the early return below, as hooks must run in the same order on each render. The
  // third argument is what holds it back: it is true only for an own file whose tile is near.
  const look = useOwnLook(host, row, own && isNear, say, { text: askText });
  const family = kindFamily(row.kind, row.name);
  if (!own) {
    return (
      <span ref={tile} className="tt-tile" data-dock-tile={row.ref}>
        <FamilyGlyph family={family} size={18} />
        <small aria-hidden="true">{tileLabel(row, family, t('teammate.thread.kindPhoto'))}</small>
      </span>
    );
  }
  // The sign stands in until the look is ready. The view button depends on `canView` alone, so it
  // can be there before the picture is.
  return (
    <span ref={tile} className="tt-tile" data-dock-tile={row.ref} data-own="">
      {look.ready ? (
        <>
          <span className="tt-face" aria-hidden="true">
            {look.face}
          </span>
          <ClipMark row={row} silent />
        </>
      ) : (
        <FamilyGlyph family={family} size={20} />
      )}
      {look.canView && (
        <button
          type="button"
          className="tt-view"
          title={t('teammate.requests.view')}
          aria-label={t('teammate.thread.viewNamed', { name: title })}
          data-testid="teammate-row-view"
          onClick={look.view}
          onKeyDown={(event) => event.stopPropagation()}
        >
          <Eye size={16} aria-hidden="true" />
        </button>
      )}
      {look.viewer}
    </span>
  );
}

function tileLabel({ name }: OfferCandidate, family: string, photo: string): string {
  if (family === 'image') return photo.toUpperCase();
  // Cuts after the last dot: "Lease.pdf" gives "PDF". Without a dot, `lastIndexOf` is -1 and the
  // slice starts at 0, so "README" gives "READM". An empty name falls back to the family.
  return (name ? name.slice(name.lastIndexOf('.') + 1) : family).slice(0, LABEL_MAX).toUpperCase();
}
