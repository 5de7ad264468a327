// What the menu of a slide offers.
import {
  ArrowDown,
  ArrowUp,
  ClipboardPaste,
  Copy,
  CopyPlus,
  Eye,
  EyeOff,
  Palette,
  Plus,
  Trash2,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import type { OnSlideOp } from './deck-rail.tsx';
import { RailMenuItem } from './slide-menu.tsx';

export interface SlideActionsProps {
  index: number;
  /** How many slides the deck has. */
  count: number;
  isSkipped: boolean;
  canEdit: boolean;
  hasLooks: boolean;
  onOp: OnSlideOp;
  onMove(to: number): void;
  onCopy(): void;
  onPaste(): void;
  /** The menu gives way to a picker. */
  onOpen(picker: 'layout' | 'look'): void;
  onClose(): void;
}

export function SlideActions(props: SlideActionsProps): ReactNode {
  const { index, count, isSkipped, canEdit, onOp, onMove, onOpen } = props;
  const { t } = useTranslation();
  const item = (name: string, Glyph: typeof Copy, act: () => void, danger = false) => (
    <RailMenuItem
      label={t(`deck.${name}`)}
      icon={<Glyph size={16} aria-hidden="true" />}
      danger={danger}
      onClick={() => {
        props.onClose();
        act();
      }}
    />
  );
  const copy = item('copy', Copy, props.onCopy);
  if (!canEdit) return copy;
  return (
    <>
      {item('addBelow', Plus, () => onOpen('layout'))}
      {item('duplicate', CopyPlus, () => onOp('duplicate', index))}
      {copy}
      {item('paste', ClipboardPaste, props.onPaste)}
      <hr className="ds-menu-line" />
      {props.hasLooks && item('look', Palette, () => onOpen('look'))}
      {item(isSkipped ? 'show' : 'hide', isSkipped ? Eye : EyeOff, () => onOp('skip', index, !isSkipped))}
      {index > 0 && item('moveUp', ArrowUp, () => onMove(index - 1))}
      {index < count - 1 && item('moveDown', ArrowDown, () => onMove(index + 1))}
      {count > 1 && (
        <>
          <hr className="ds-menu-line" />
          {item('delete', Trash2, () => onOp('delete', index), true)}
        </>
      )}
    </>
  );
}
