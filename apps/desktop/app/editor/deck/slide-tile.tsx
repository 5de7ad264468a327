// One slide in the rail: its number, its thumbnail, and what is to be known of it.
import { EyeOff, MessageSquare, TriangleAlert } from 'lucide-react';
import { type DragEvent, memo, type ReactNode, useState } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import type { ParsedDeck } from './parsed-deck.ts';
import { slideTextFits } from './slide-text.ts';
import { Thumb } from './slide-thumb.tsx';

export interface SlideTileProps {
  deck: ParsedDeck;
  /**
   * Counts from zero. It picks the slide from the deck and goes to onDrag as it is; only the
   * number shown and the spoken name add one.
   */
  index: number;
  title: string;
  width: number;
  styles: string;
  baseUrl: string;
  isActive: boolean;
  /** One tile of the list does. */
  takesTab: boolean;
  isSkipped: boolean;
  comments: number;
  canMove: boolean;
  /** Where a dragged slide would land: before or behind this one. */
  dropMark: 'before' | 'after' | null;
  /**
   * Called with the event when a drag begins and with null when it ends, dropped or not.
   */
  onDrag(index: number, event: DragEvent | null): void;
}

export const SlideTile = memo(function SlideTile(props: SlideTileProps): ReactNode {
  const { index, title, isActive, isSkipped, comments } = props;
  const { t } = useTranslation();
  // True until a drawing shows otherwise, so a tile whose thumbnail is not drawn yet carries no
  // warning. Thumb reports after each drawing, and a changed answer renders the tile again. That
  // makes no loop: Thumb keeps onDrawn in a ref and draws anew only for other markup, styles or
  // baseUrl.
  const [fits, setFits] = useState(true);
  // The number and the signs beside the button are hidden from screen readers, so its label has to
  // say them all. Parts that don't apply are false and are filtered out before joining, as is an
  // empty title.
  const name = [
    t('deck.slideNumber', { count: index + 1 }),
    title,
    isSkipped && t('deck.hidden'),
    comments > 0 && t('deck.comments', { count: comments }),
    !fits && t('deck.textRunsOver'),
  ];
  return (
    <li
      className="dk-slide"
      data-index={index}
      data-skipped={isSkipped || undefined}
      data-drop={props.dropMark}
    >
      <span className="dk-number" aria-hidden="true">
        {index + 1}
      </span>
      <button
        type="button"
        className="dk-slide-button"
        data-slide={index}
        aria-current={isActive || undefined}
        aria-label={name.filter(Boolean).join(', ')}
        aria-haspopup="menu"
        title={fits ? undefined : t('deck.tooFull')}
        tabIndex={props.takesTab ? 0 : -1}
        draggable={props.canMove}
        onDragStart={(event) => props.onDrag(index, event)}
        onDragEnd={() => props.onDrag(index, null)}
      >
        <Thumb
          deck={props.deck}
          index={index}
          width={props.width}
          styles={props.styles}
          baseUrl={props.baseUrl}
          onDrawn={(root) => setFits(slideTextFits(root))}
        />
      </button>
      <span className="dk-signs" aria-hidden="true">
        {!fits && <TriangleAlert size={14} className="dk-sign-warn" />}
        {isSkipped && <EyeOff size={14} />}
        {comments > 0 && (
          <span className="dk-comments">
            <MessageSquare size={12} />
            {comments}
          </span>
        )}
      </span>
    </li>
  );
});
