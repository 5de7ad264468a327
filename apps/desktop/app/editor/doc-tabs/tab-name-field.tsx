// The field in which a tab gets its name. What was typed before it was there stands in it.
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { endTypedBeside, typedBeside, WRITTEN_WITHIN_MS } from '../reports/typed-beside.ts';
import { holdWriting } from '../reports/writing-flush.ts';
import { pressAtKeyboard } from '../view/typed-after-enter.ts';

interface TabNameFieldProps {
  /** Of the tab. */
  id: string;
  name: string;
  /** What was typed of another name before the field was there, and after it. */
  typed: string;
  label: string;
  onCommit(name: string): void;
  /** `toWriting`: the person wants to go on writing. */
  onDone(toWriting: boolean): void;
}

export function TabNameField({
  id,
  name,
  typed: ahead,
  label,
  onCommit,
  onDone,
}: TabNameFieldProps): ReactNode {
  const isOver = useRef(false);
  const [before] = useState(name);
  const told = useRef(name);
  const [typed = ''] = ahead.split('\n', 1);
  // It has the keyboard already.
  const enterAhead = useEffectEvent(() => {
    if (ahead !== typed) pressAtKeyboard([ahead.slice(typed.length)]);
  });
  useLayoutEffect(() => enterAhead(), []);
  const end = (value: string | null, toWriting = false) => {
    if (isOver.current) return;
    isOver.current = true;
    if (value === null) endTypedBeside(id);
    else setTimeout(endTypedBeside, WRITTEN_WITHIN_MS, id);
    if (value !== null) onCommit(value);
    else if (told.current !== before) onCommit(before);
    onDone(toWriting);
  };
  const input = useRef<HTMLInputElement>(null);
  // The page is left or saved. Whoever stays types on.
  const tell = useEffectEvent(() => {
    const value = input.current?.value;
    if (isOver.current || !value || value === told.current) return;
    told.current = value;
    onCommit(value);
  });
  const leave = useEffectEvent(() => {
    tell();
    if (!isOver.current) setTimeout(endTypedBeside, WRITTEN_WITHIN_MS, id);
  });
  useEffect(() => {
    const stop = holdWriting(() => tell());
    return () => {
      stop();
      leave();
    };
  }, []);
  return (
    <input
      className="tr-name-field"
      aria-label={label}
      defaultValue={typed || name}
      ref={(field) => {
        if (field) input.current = field;
        if (!field || field === document.activeElement) return;
        field.focus();
        if (typed) field.setSelectionRange(typed.length, typed.length);
        else field.select();
      }}
      onChange={({ target }) => {
        const text = target.value.trim();
        if (id) typedBeside.set(text ? { as: 'name', id, text } : null);
      }}
      onBlur={(event) => end(event.target.value)}
      onKeyDown={(event) => {
        if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return;
        event.preventDefault();
        event.stopPropagation();
        end(event.key === 'Enter' ? event.currentTarget.value : null, true);
      }}
    />
  );
}
