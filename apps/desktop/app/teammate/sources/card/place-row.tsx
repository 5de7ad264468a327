// One place in which could be looked.
import { Folder, FolderSearch, Monitor, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import type { LookSuggestion } from '#shared/teammate/records/elsewhere.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { CountUp } from '../../count-up.tsx';
import { GAP, likelyLabel } from './labels.ts';

const COUNTED_MS = 480;

export interface PlaceRowProps {
  place: LookSuggestion;
  /**
   * Shared by the rows of one list, so that the browser treats their radios as one group.
   */
  group: string;
  t: Translate;
  isSelected: boolean;
  onSelect(): void;
}

export function PlaceRow({ place, group, t, isSelected, onSelect }: PlaceRowProps): ReactNode {
  const { id, kind, name, parent, hint, likely } = place;
  // Null leaves the estimate out. The `likely!` below counts on a label being there only when
  // `likely` is set.
  const count = likelyLabel(place, t);
  // `undefined` drops `data-chosen` altogether, where false would be written out as text. The key
  // on `CountUp` mounts it anew when the number changes.
  return (
    <label
      className="tsrc-row"
      data-testid="tm-src-place"
      data-kind={kind}
      data-id={id}
      data-chosen={isSelected || undefined}
    >
      <input type="radio" name={group} checked={isSelected} onChange={onSelect} />
      <PlaceMark kind={kind} />
      <span className="tsrc-words">
        <strong dir="auto">{nameOf(kind, name, t)}</strong>
        {kind === 'computer' && (
          <small data-testid="tm-src-protected" title={t('teammate.w3.sources.everywhereSub')}>
            {t('teammate.w3.sources.everywhereShort')}
          </small>
        )}
        {parent && <small>{t('teammate.w3.sources.inParent', { parent })}</small>}
        {hint && (
          <small data-testid="tm-src-hint" data-warns="">
            <TriangleAlert size={14} aria-hidden="true" />
            {t(`teammate.w3.sources.hint.${hint}`)}
          </small>
        )}
      </span>
      {count !== null && (
        <small className="tsrc-likely" data-testid="tm-src-likely">
          <Around text={count}>
            <CountUp key={likely} value={likely!} dur={COUNTED_MS} />
          </Around>
        </small>
      )}
    </label>
  );
}

/**
 * The whole computer gets its fixed label whatever its name. Otherwise an empty name, as a pick
 * may have, falls back to the words for another folder.
 */
function nameOf(kind: LookSuggestion['kind'], name: string, t: Translate): string {
  if (kind === 'computer') return t('teammate.w3.sources.everywhere');
  return name || t('teammate.w3.sources.anotherFolder');
}

function PlaceMark({ kind }: Pick<LookSuggestion, 'kind'>): ReactNode {
  // A kind outside the map still gets a mark, the plain folder.
  const Glyph = { computer: Monitor, pick: FolderSearch, folder: Folder }[kind] ?? Folder;
  return <Glyph size={20} aria-hidden="true" />;
}

/** The text, with the children in its gap. */
function Around({ text, children }: { text: string; children: ReactNode }): ReactNode {
  const [before, after] = text.split(GAP);
  // Without a gap there is no second piece, and the text stands alone without the children. A gap
  // at the very end gives an empty string, not `undefined`, so the children still show.
  return after === undefined ? (
    text
  ) : (
    <>
      {before}
      {children}
      {after}
    </>
  );
}
