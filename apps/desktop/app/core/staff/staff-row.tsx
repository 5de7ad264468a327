import type { ReactNode } from 'react';
import './staff.css';

export interface StaffRowProps {
  title: ReactNode;
  facts: ReactNode;
  /** How it stands. */
  badge: ReactNode;
  /** Before everything else, such as a tick. */
  start?: ReactNode;
  /** Its buttons. */
  end?: ReactNode;
  isOpen?: boolean;
  /** Without it, the row itself opens nothing. */
  onOpen?(): void;
}

/** One record of a list: its words open it. */
export function StaffRow({ title, facts, badge, start, end, isOpen, onOpen }: StaffRowProps): ReactNode {
  const words = (
    <>
      <strong dir="auto">{title}</strong>
      <small>{facts}</small>
    </>
  );
  return (
    <div className="pst-row" data-open={isOpen || undefined}>
      {start}
      {onOpen ? (
        <button type="button" className="pst-words" aria-current={isOpen} onClick={onOpen}>
          {words}
        </button>
      ) : (
        <div className="pst-words">{words}</div>
      )}
      {badge}
      {end && <div className="pst-end">{end}</div>}
    </div>
  );
}
