// One row of the motion panel: what moves, at which click, and, when it is open, everything about it.
import { Trash2 } from 'lucide-react';
import { type DragEvent, type ReactNode, useEffect, useRef } from 'react';
import type { MotionItem } from '#shared/motion/deck-motion.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { effectName } from './effect-picker.tsx';
import type { SendMotion } from './motion-channel.ts';
import { EffectField, Field, LengthField } from './motion-fields.tsx';
import { SoundPick } from './sound-pick.tsx';
import { KindGlyph } from './target-card.tsx';

/**
 * The order of the options in the start field; each value is also the end of a translation key.
 */
const STARTS = ['click', 'with', 'after'] as const;

export interface MotionStepProps {
  item: MotionItem;
  /**
   * Written to data-index, which the panel's key handling and rowAt read to find the row.
   */
  index: number;
  /** Counted from 1; 0 for what plays by itself when the slide comes. */
  click: number;
  /** The first one of its click tells the number. */
  isFirst: boolean;
  isOpen: boolean;
  canEdit: boolean;
  /**
   * On which side of this row a dragged one would land; null leaves the data-drop attribute out.
   */
  dropMark: 'before' | 'after' | null;
  onOpen(isOpen: boolean): void;
  /**
   * A null event says that the drag of this row has ended, dropped or not.
   */
  onDrag(index: number, event: DragEvent | null): void;
  send: SendMotion;
}

/**
 * Keeps no state of its own: whether it is open comes from the panel, and each edit leaves through
 * send and returns as a new item. The fields therefore show what the deck reports, not what was
 * last typed.
 */
export function MotionStep(props: MotionStepProps): ReactNode {
  const { item, index, click, isFirst, isOpen, canEdit, send } = props;
  const { t } = useTranslation();
  const row = useRef<HTMLLIElement>(null);
  useEffect(() => {
    // The effect runs once the details are in the page, so the whole open row is measured. With
    // 'nearest' the list scrolls no further than needed, and not at all if the row is in view.
    if (isOpen) row.current?.scrollIntoView({ block: 'nearest' });
  }, [isOpen]);
  // Click 0 is falsy and gets the words for what comes by itself. In the row it is drawn as a dot,
  // so clicks 0, 0, 1, 1 show as dot, blank, 1, blank; the title still names the click on the
  // blank ones.
  const clickName = click ? t('deckMotion.clickNumber', { count: click }) : t('deckMotion.comesByItself');
  // The patch holds only the field that changed, together with the item's id, so the other
  // settings needn't be sent along.
  const set = (patch: Partial<MotionItem>) => send({ op: 'set', id: item.id, patch });
  // An open row can't be dragged, so a pull inside its fields doesn't start a move. Entering the
  // row sends its id as hovered, and leaving sends hover without an id.
  return (
    <li
      ref={row}
      className="mo-step"
      data-index={index}
      data-drop={props.dropMark ?? undefined}
      data-open={isOpen || undefined}
      draggable={canEdit && !isOpen}
      onDragStart={(event) => props.onDrag(index, event)}
      onDragEnd={() => props.onDrag(index, null)}
      onPointerEnter={() => send({ op: 'hover', id: item.id })}
      onPointerLeave={() => send({ op: 'hover' })}
    >
      <button type="button" className="mo-row" aria-expanded={isOpen} onClick={() => props.onOpen(!isOpen)}>
        <span className="mo-click" title={clickName} data-empty={!isFirst || undefined}>
          {isFirst ? click || '•' : ''}
        </span>
        <KindGlyph kind={item.kind} />
        <span className="mo-name">
          <span>{item.label || t(`deckMotion.item.${item.kind}`)}</span>
          <span>{effectName(t, item.effect)}</span>
        </span>
      </button>
      {isOpen && (
        <fieldset className="mo-details" disabled={!canEdit}>
          <EffectField value={item.effect} onPick={(effect) => set({ effect })} />
          <Field label={t('deckMotion.start')}>
            {(id) => (
              <select
                id={id}
                className="ds-field"
                value={item.start}
                onChange={(event) => set({ start: event.target.value as MotionItem['start'] })}
              >
                {STARTS.map((start) => (
                  <option key={start} value={start}>
                    {t(`deckMotion.start.${start}`)}
                  </option>
                ))}
              </select>
            )}
          </Field>
          <LengthField ms={item.duration} onChange={(duration) => set({ duration })} />
          <SoundPick value={item.sound} t={t} onChange={(sound) => set({ sound })} />
          {item.paragraphs > 1 && (
            <label className="mo-check">
              <input
                type="checkbox"
                checked={item.byParagraph}
                onChange={(event) => set({ byParagraph: event.target.checked })}
              />
              {t('deckMotion.byParagraph')}
            </label>
          )}
          <button type="button" className="mo-remove" onClick={() => send({ op: 'remove', id: item.id })}>
            <Trash2 size={16} aria-hidden="true" />
            {t('deckMotion.remove')}
          </button>
        </fieldset>
      )}
    </li>
  );
}
