// Keys that are pressed elsewhere for the insert palette: in the page, which keeps the keyboard when it has opened the
// palette, or on the palette's button, before its field is there.
import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { DOC_INSERT_MENU_EVENT, DOC_INSERT_TYPE_EVENT } from '../../core/window-events.ts';

/** The search field itself acts on these. */
const FIELD_KEYS = ['Enter', 'Escape', 'ArrowDown', 'ArrowUp'];

export function typedInto(text: string, key: string): string {
  return key === 'Backspace' ? text.slice(0, -1) : text + key;
}

/** Keys for a field that may still be on its way. */
export interface FieldKeys {
  searchField: RefObject<HTMLInputElement | null>;
  /** Acts as if the key had been pressed in the field. One that comes before the field waits for it. */
  press(key: string): void;
  /** The field is there. */
  arrive(): void;
  /** The palette opens anew. */
  forget(): void;
}

export function useFieldKeys(): FieldKeys {
  const searchField = useRef<HTMLInputElement>(null);
  const waiting = useRef<string | null>(null);
  return useRef<FieldKeys>({
    searchField,
    press(key) {
      const pressed = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
      if (searchField.current) searchField.current.dispatchEvent(pressed);
      else waiting.current ??= key;
    },
    arrive() {
      const key = waiting.current;
      waiting.current = null;
      if (key) this.press(key);
    },
    forget() {
      waiting.current = null;
    },
  }).current;
}

export interface TypeAhead {
  isOn: boolean;
  keys: FieldKeys;
  /** The page asks for the palette. */
  onOpen(): void;
  onKey(key: string): void;
}

export function useTypeAhead({ isOn, keys, onOpen, onKey }: TypeAhead): void {
  const open = useEffectEvent(onOpen);
  const type = useEffectEvent((event: Event) => {
    const key = String((event as CustomEvent<{ key?: unknown } | undefined>).detail?.key ?? '');
    if (FIELD_KEYS.includes(key)) keys.press(key);
    else onKey(key);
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
