// Small pieces of the deck rail: the tools at its foot, and the layer in which its pickers float.
import type { LucideIcon } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { goBackTo, keyboardPlace } from '../../core/kit/dialogs/keyboard-place.ts';
import { FOLDS_ATTR } from '../menus/bar-items.ts';

export function RailTool(props: { label: string; onClick(): void; children: ReactNode }): ReactNode {
  return (
    <button
      type="button"
      className="lx-rail-round lx-rail-pill-focus"
      aria-label={props.label}
      title={props.label}
      onClick={props.onClick}
      {...{ [FOLDS_ATTR]: '' }}
    >
      {props.children}
    </button>
  );
}

/** Opens or closes a tool that stands beside the page. */
export function DeckToolButton(props: {
  label: string;
  isOpen: boolean;
  Icon: LucideIcon;
  onToggle(): void;
}): ReactNode {
  const { label, isOpen, Icon, onToggle } = props;
  return (
    <button type="button" className="dk-tool" aria-label={label} aria-pressed={isOpen} onClick={onToggle}>
      <Icon size={16} aria-hidden="true" />
      <span className="dk-cut">{label}</span>
    </button>
  );
}

/** The first choice has the focus, which goes back to where it was when the picker closes. Escape closes it. */
export function PopupLayer({ onClose, children }: { onClose(): void; children: ReactNode }): ReactNode {
  const [layer, setLayer] = useState<HTMLDivElement | null>(null);
  useEffect(() => {
    if (!layer) return;
    const before = keyboardPlace();
    // What is still being placed can't take the focus.
    const frame = requestAnimationFrame(() =>
      (layer.querySelector<HTMLElement>('[aria-current]') ?? layer.querySelector('button'))?.focus(),
    );
    return () => {
      cancelAnimationFrame(frame);
      goBackTo(before, layer);
    };
  }, [layer]);
  return createPortal(
    <div
      ref={setLayer}
      onKeyDown={(event) => {
        if (event.key !== 'Escape') return;
        event.stopPropagation();
        onClose();
      }}
    >
      {children}
    </div>,
    document.body,
  );
}
