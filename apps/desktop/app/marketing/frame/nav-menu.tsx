// A menu of the header: links to other pages, below the button that shows them.
import { ChevronDown } from 'lucide-react';
import { type ReactNode, type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import type { MenuEntry } from './menus.ts';

export interface NavMenuProps {
  /** What stands on the button. */
  label: ReactNode;
  /** Its name, where that is no text. */
  name?: string;
  testId: string;
  /** Opens from the other side. */
  atEnd?: boolean;
  children: ReactNode;
}

export function NavMenu({ label, name, testId, atEnd, children }: NavMenuProps): ReactNode {
  const [isOpen, setOpen] = useState(false);
  const root = useRef<HTMLDivElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  useLeaving(isOpen, root, button, () => setOpen(false));
  return (
    <div className="mk-menu" ref={root}>
      <button
        ref={button}
        type="button"
        className="ds-button"
        aria-expanded={isOpen}
        aria-label={name}
        data-icon-only={name && ''}
        data-testid={testId}
        onClick={() => setOpen(!isOpen)}
      >
        {label}
        {!name && <ChevronDown size={14} aria-hidden="true" />}
      </button>
      {isOpen && (
        <div className="mk-panel" data-at-end={atEnd || undefined}>
          {children}
        </div>
      )}
    </div>
  );
}

/** Whoever presses or goes elsewhere has left what is open; Escape leads back to its button. */
export function useLeaving(
  isOpen: boolean,
  root: RefObject<HTMLElement | null>,
  button: RefObject<HTMLElement | null>,
  close: () => void,
): void {
  const leave = useEffectEvent(close);
  useEffect(() => {
    if (!isOpen) return;
    const onPlace = ({ target }: Event) => root.current?.contains(target as Node) || leave();
    const onKey = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      event.stopPropagation();
      leave();
      button.current?.focus();
    };
    const stop = new AbortController();
    const options = { capture: true, signal: stop.signal };
    document.addEventListener('pointerdown', onPlace, options);
    document.addEventListener('focusin', onPlace, options);
    document.addEventListener('keydown', onKey, options);
    return () => stop.abort();
  }, [isOpen, root, button]);
}

/** `mark` is added to their test ids. */
export function MenuLinks({ entries, mark = '' }: { entries: MenuEntry[]; mark?: string }): ReactNode {
  const { t } = useTranslation();
  return entries.map(({ id, href, title, line, Icon }) => (
    <a key={id} className="mk-entry" href={href} data-testid={id + mark}>
      {Icon && <Icon size={18} strokeWidth={1.7} aria-hidden="true" />}
      <span>
        <span className="mk-entry-title">{t(title)}</span>
        {line && <span className="mk-entry-line">{t(line)}</span>}
      </span>
    </a>
  ));
}
