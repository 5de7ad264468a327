// The record that staff have opened, beside its list. On a narrow screen it stands in the list's place.
import { X } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { IconButton } from '../kit/controls/button.tsx';
import { useFocusStays } from '../kit/dialogs/focus-stays.ts';
import { Unread } from '../kit/notices/unread.tsx';
import { Skeleton } from '../kit/skeletons/skeleton.tsx';
import type { Answer } from '../service/use-answer.ts';
import './staff.css';

export interface OpenPaneProps<Value> {
  /** What is opened, for whoever only hears it. */
  name: string;
  record: Answer<Value>;
  onClose(): void;
  children(value: Value): ReactNode;
}

/** With the record's id as its `key`, so that nothing of one stands under the next. */
export function OpenPane<Value>({ name, record, onClose, children }: OpenPaneProps<Value>): ReactNode {
  const pane = useRef<HTMLElement>(null);
  useEffect(() => {
    const opener = document.activeElement;
    const own = pane.current!;
    const board = own.parentElement;
    if (opener instanceof HTMLElement && opener !== document.body) own.focus();
    return () => {
      // Closed, not followed by the next one: the keyboard goes back to where it came from.
      const { activeElement } = document;
      const isLeft = activeElement === document.body || own.contains(activeElement);
      if (!isLeft || !(opener instanceof HTMLElement)) return;
      // Its row may have left the list meanwhile.
      const way = opener.isConnected ? opener : board?.querySelector<HTMLElement>('.pst-list select');
      way?.focus();
    };
  }, []);
  useFocusStays(pane);
  return (
    <section
      ref={pane}
      className="pst-pane"
      aria-label={name}
      tabIndex={-1}
      onKeyDown={(event) => {
        if (event.key !== 'Escape' || event.defaultPrevented || event.nativeEvent.isComposing) return;
        event.preventDefault();
        onClose();
      }}
    >
      <IconButton className="pst-close" label="Close" onClick={onClose}>
        <X size={18} aria-hidden="true" />
      </IconButton>
      <Unread failure={record.failure} again={record.again} />
      {record.answer === undefined ? !record.failure && <Skeleton h={320} /> : children(record.answer)}
    </section>
  );
}
