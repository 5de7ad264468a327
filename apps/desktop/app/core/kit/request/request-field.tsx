// Where people write to Vyr. The field grows with its text and goes in the direction of its letters. Around the large ones is a box
// with the class `ds-request`, whose buttons are each place's own.
import {
  type ComponentProps,
  type KeyboardEvent,
  type ReactNode,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
} from 'react';
import './request.css';

export interface RequestFieldProps extends ComponentProps<'textarea'> {
  value: string;
  /** For Enter, unless `onKeyDown` has taken it. Without it, Enter begins a new line, as it always does with Shift. */
  onSend?(): void;
}

export function RequestField({ ref, onSend, onKeyDown, ...more }: RequestFieldProps): ReactNode {
  const field = useRef<HTMLTextAreaElement>(null);
  useImperativeHandle(ref, () => field.current!, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the field grows with its text.
  useLayoutEffect(() => {
    if (!CSS.supports('field-sizing', 'content')) growToFit(field.current!);
  }, [more.value]);
  return (
    <textarea
      rows={1}
      dir="auto"
      {...more}
      ref={field}
      className="ds-request-field"
      onKeyDown={(event) => {
        // Also Escape, Tab and the arrows are for the word that is being composed.
        if (event.nativeEvent.isComposing) return;
        onKeyDown?.(event);
        if (onSend && !event.defaultPrevented) sendOnEnter(onSend)(event);
      }}
    />
  );
}

/** For fields of another look, too: Enter sends, but neither with Shift nor while a word is composed. */
export function sendOnEnter(send: () => void): (event: KeyboardEvent) => void {
  return (event) => {
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    // A key that is held down sends once.
    if (!event.repeat) send();
  };
}

/** As tall as its text, up to what its styles allow. */
function growToFit(field: HTMLTextAreaElement): void {
  field.style.height = 'auto';
  field.style.height = `${field.scrollHeight}px`;
}
