// The parts of a planned page. They are put in order by dragging, or by the arrow keys on a handle.
import { GripVertical, Plus, Trash2 } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { DraftSection } from './board-model.ts';
import { AutoText, ItemText } from './item-text.tsx';
import { followDrag, type PartDrag } from './part-drag.ts';

/**
 * Draws the parts of one page as an ordered list, in which each row has a handle, an editable part
 * and a button that removes it. The order and the texts belong to the parent; kept here are the
 * running drag and whether each part is open. A press on the handle gives the list to
 * `followDrag`, which reports each step into `drag`; rows are then merely shifted on screen, and
 * the order changes when `onMove` is called at the end. The arrow keys call `onMove` directly.
 */
export interface PartListProps {
  sections: readonly DraftSection[];
  onMove(from: number, to: number): void;
  onEdit(key: string, change: { heading?: string; content?: string }): void;
  /**
   * Gets the whole new list of lines, even when one line has changed.
   */
  onItems(key: string, items: readonly string[]): void;
  onRemove(key: string): void;
}

export function PartList({ sections, onMove, ...changes }: PartListProps): ReactNode {
  const { t } = useTranslation();
  const list = useRef<HTMLOListElement>(null);
  // Null while nothing is dragged. `followDrag` sends a fresh copy at each step; the same object
  // again would not make React render.
  const [drag, setDrag] = useState<PartDrag | null>(null);
  const moveByKey = (event: KeyboardEvent, at: number) => {
    // Keys other than these two give undefined. In a list of three, ArrowDown on the last row
    // gives 3 and is refused by the next check.
    const to = { ArrowUp: at - 1, ArrowDown: at + 1 }[event.key];
    if (to === undefined || to < 0 || to >= sections.length) return;
    // Comes after the check, so an arrow that cannot move the row keeps its usual effect, while
    // one that does move it does not scroll the page as well.
    event.preventDefault();
    onMove(at, to);
  };
  return (
    <ol ref={list} className="dbd-parts" data-dragging={drag !== null || undefined}>
      {sections.map((section, at) => (
        <li
          key={section.key}
          data-key={section.key}
          data-dragged={drag?.from === at || undefined}
          style={shiftOf(drag, at)}
        >
          <IconButton
            className="dbd-grip"
            label={t('draft.move', { name: section.heading || t('draft.newPart') })}
            onPointerDown={(event) => {
              // Lets the main button alone begin a drag. A press without movement ends where it
              // began, so `onMove` is not called and a click merely focuses the handle.
              if (event.button !== 0 || !list.current) return;
              followDrag(list.current, at, event.nativeEvent, { show: setDrag, onMove });
            }}
            onKeyDown={(event) => moveByKey(event, at)}
          >
            <GripVertical size={16} aria-hidden="true" />
          </IconButton>
          <Part section={section} isDragging={drag !== null} {...changes} />
          <IconButton label={t('draft.remove')} onClick={() => changes.onRemove(section.key)}>
            <Trash2 size={15} aria-hidden="true" />
          </IconButton>
        </li>
      ))}
    </ol>
  );
}

/** A new part opens at once; every open one closes for a drag. */
function Part(props: {
  section: DraftSection;
  /**
   * True for the parts of all rows during a drag, not just for the one that is pulled.
   */
  isDragging: boolean;
  onEdit: PartListProps['onEdit'];
  onItems: PartListProps['onItems'];
}): ReactNode {
  const { section, isDragging, onEdit, onItems } = props;
  const { key, heading, content, items, media, added } = section;
  const { t } = useTranslation();
  const [isWritten, setWritten] = useState(added === true);
  // Set during render, so React renders again before the open fields reach the screen. The part
  // stays closed after the drag.
  if (isDragging && isWritten) setWritten(false);
  // A closed part still shows its lines, and they can be edited there; adding one needs the part
  // open. `with` copies the list, so the parent's array stays as it was.
  return (
    <div className="dbd-part">
      {isWritten ? (
        <>
          <AutoText
            value={heading}
            autoFocus
            placeholder={t('draft.heading')}
            testId="draft-heading"
            onChange={(next) => onEdit(key, { heading: next })}
          />
          <AutoText
            value={content}
            placeholder={t('draft.content')}
            onChange={(next) => onEdit(key, { content: next })}
          />
        </>
      ) : (
        <button type="button" className="dbd-part-read" aria-expanded={false} onClick={() => setWritten(true)}>
          <strong>{heading || t('draft.newPart')}</strong>
          {content && <span>{content}</span>}
        </button>
      )}
      {(isWritten || items.length > 0) && (
        <ul>
          {items.map((item, line) => (
            <li key={line}>
              <ItemText value={item} onChange={(next) => onItems(key, items.with(line, next))} />
            </li>
          ))}
          {isWritten && (
            <li>
              <button type="button" className="dbd-add" onClick={() => onItems(key, [...items, ''])}>
                <Plus size={14} aria-hidden="true" />
                {t('draft.addItem')}
              </button>
            </li>
          )}
        </ul>
      )}
      {media.length > 0 && <p className="dbd-media">{media.join(' · ')}</p>}
    </div>
  );
}

/** The dragged row follows the pointer; those that it passes make room. */
function shiftOf(drag: PartDrag | null, at: number): { transform: string } | undefined {
  if (!drag) return undefined;
  const { from, to, dy, h } = drag;
  if (at === from) return { transform: `translateY(${dy}px)` };
  // With `from` 0, `to` 2 and `h` 40, rows 1 and 2 move up by 40. Dragging row 2 to 0 moves rows 0
  // and 1 down by 40 instead.
  if (at > from && at <= to) return { transform: `translateY(${-h}px)` };
  return at < from && at >= to ? { transform: `translateY(${h}px)` } : undefined;
}
