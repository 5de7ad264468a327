// The words of one turn, in a field that is as high as they are.
import { type ReactNode, useLayoutEffect, useRef } from 'react';

export interface TurnTextProps {
  value: string;
  disabled?: boolean;
  label: string;
  onChange(text: string): void;
  /** A line that was added is written at once. */
  isNew?: boolean;
}

export function TurnText({ value, disabled, label, onChange, isNew }: TurnTextProps): ReactNode {
  const field = useRef<HTMLTextAreaElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the height follows the words.
  useLayoutEffect(() => adjust(field.current!), [value]);
  useLayoutEffect(() => {
    const el = field.current!;
    let { clientWidth } = el;
    const watch = new ResizeObserver(() => {
      if (el.clientWidth !== clientWidth) adjust(el);
      clientWidth = el.clientWidth;
    });
    watch.observe(el);
    return () => watch.disconnect();
  }, []);
  useLayoutEffect(() => {
    if (isNew) field.current!.focus();
  }, [isNew]);
  return (
    <textarea
      ref={field}
      className="au-text"
      rows={1}
      dir="auto"
      spellCheck
      aria-label={label}
      value={value}
      disabled={disabled}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}

function adjust(el: HTMLElement): void {
  el.style.height = 'auto';
  el.style.height = `${el.scrollHeight}px`;
}
