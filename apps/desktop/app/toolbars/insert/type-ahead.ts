// Letters that are typed in the page for the insert palette. The page keeps the keyboard, so they come one by one, and some
// of them before the palette is drawn.
import { type RefObject, useEffect, useEffectEvent } from 'react';
import { DOC_INSERT_MENU_EVENT, DOC_INSERT_TYPE_EVENT } from '../../core/window-events.ts';

/** The search field itself acts on these. */
const FIELD_KEYS = ['Enter', 'Escape', 'ArrowDown', 'ArrowUp'];

export function typedInto(text: string, key: string): string {
  return key === 'Backspace' ? text.slice(0, -1) : text + key;
}

export interface TypeAhead {
  isOn: boolean;
  searchField: RefObject<HTMLInputElement | null>;
  /** The page asks for the palette. */
  onOpen(): void;
  onKey(key: string): void;
}

export function useTypeAhead({ isOn, searchField, onOpen, onKey }: TypeAhead): void {
  const open = useEffectEvent(onOpen);
  const type = useEffectEvent((event: Event) => {
    const key = String((event as CustomEvent<{ key?: unknown } | undefined>).detail?.key ?? '');
    if (!FIELD_KEYS.includes(key)) onKey(key);
    else
      searchField.current?.dispatchEvent(
        new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
      );
  });
  useEffect(() => {
    if (!isOn) return;
    window.addEventListener(DOC_INSERT_MENU_EVENT, open);
    window.addEventListener(DOC_INSERT_TYPE_EVENT, type);
    return () => {
      window.removeEventListener(DOC_INSERT_MENU_EVENT, open);
      window.removeEventListener(DOC_INSERT_TYPE_EVENT, type);
    };
  }, [isOn]);
}
