// Rows with a control at their end, as settings are drawn: in sections, under a headline, some of them to unfold.
import { ChevronDown } from 'lucide-react';
import { type ReactNode, useEffect, useId, useState } from 'react';
import { Button } from '../controls/button.tsx';
import { DrawnCheck } from '../marks/drawn-check.tsx';
import { splitEmphasis } from '../type/stream-theme.ts';
import './rows.css';

type Tone = 'danger';

/**
 * Takes the title as a plain string because `splitEmphasis` divides it into a lead and an accent,
 * and the accent gets its own class inside the same heading.
 */
export function TabHeader(props: {
  title: string;
  lede?: ReactNode;
  tone?: Tone;
  children?: ReactNode;
}): ReactNode {
  const { lead, accent } = splitEmphasis(props.title);
  return (
    <div className="ds-tab-head" data-tone={props.tone}>
      <h3 className="gss-head">
        {lead}
        <span className="gss-accent">{accent}</span>
      </h3>
      {props.lede && <p>{props.lede}</p>}
      {props.children}
    </div>
  );
}

/**
 * Draws the head only when there is a title or an aside. With `sheet` false the children stand
 * directly in the section, without the `ds-rows` box around them.
 */
export function Section(props: {
  title?: ReactNode;
  aside?: ReactNode;
  /** False: what it holds is no list of rows. */
  sheet?: boolean;
  testId?: string;
  children: ReactNode;
}): ReactNode {
  const { title, aside, sheet = true, testId, children } = props;
  return (
    <section className="ds-section" data-testid={testId}>
      {(title || aside) && (
        <div className="ds-section-head">
          <h4>{title}</h4>
          {aside}
        </div>
      )}
      {sheet ? <div className="ds-rows">{children}</div> : children}
    </section>
  );
}

export interface RowProps {
  title: ReactNode;
  sub?: ReactNode;
  control?: ReactNode;
  /** The control's id: the title becomes its label. */
  labels?: string;
  /** The control stands below the text. */
  stack?: boolean;
  tone?: Tone;
  /** Before the text. */
  face?: ReactNode;
}

/**
 * With `labels`, a click on the title reaches the control of that id; without it the title is a
 * plain `strong`, as there is nothing to point at. `stack || undefined` leaves the attribute out
 * altogether when it is false, so a style that asks only for its presence doesn't match.
 */
export function Row({ title, sub, control, labels, stack, tone, face }: RowProps): ReactNode {
  return (
    <div className="ds-row" data-stack={stack || undefined} data-tone={tone}>
      {face}
      <div className="ds-row-text">
        {labels ? <label htmlFor={labels}>{title}</label> : <strong>{title}</strong>}
        {sub && <small>{sub}</small>}
      </div>
      {control && <div className="ds-row-control">{control}</div>}
    </div>
  );
}

/** Says that something was saved, each time that `nonce` changes. */
export function SavedCheck(props: { nonce: number; label: string; durationMs?: number }): ReactNode {
  const { nonce, label, durationMs = 2400 } = props;
  // The nonce that is being shown, 0 for nothing. It is also the key of the inner span, so a new
  // nonce mounts the check afresh, while the outer status element stays in the page for screen
  // readers to watch.
  const [shown, setShown] = useState(0);
  // A new nonce cancels the running timer. If 1 is followed by 2 after 1000 ms, the message goes
  // at 3400 ms and not at 2400. A nonce of 0 hides it at once and starts no timer.
  useEffect(() => {
    setShown(nonce);
    if (!nonce) return;
    const timer = setTimeout(() => setShown(0), durationMs);
    return () => clearTimeout(timer);
  }, [nonce, durationMs]);
  return (
    <span className="ds-saved" role="status">
      {shown !== 0 && (
        <span key={shown}>
          <DrawnCheck size={20} isCircled />
          {label}
        </span>
      )}
    </span>
  );
}

/**
 * Keeps no state of its own: the caller holds `isOpen` and changes it in `onToggle`. Closing
 * unmounts the children, so whatever state they hold is lost unless it is kept further up.
 */
export function Disclosure(props: {
  title: ReactNode;
  sub?: ReactNode;
  /** The words of its button. */
  action: string;
  isOpen: boolean;
  onToggle(): void;
  tone?: Tone;
  children: ReactNode;
}): ReactNode {
  const { title, sub, action, isOpen, onToggle, tone, children } = props;
  const id = useId();
  const button = (
    <Button
      look="outline"
      className="ds-disclose"
      data-tone={tone}
      aria-expanded={isOpen}
      aria-controls={id}
      onClick={onToggle}
    >
      {action}
      <ChevronDown size={16} aria-hidden="true" />
    </Button>
  );
  // The box stays in the page while closed, so that the button's `aria-controls` still names an
  // existing element.
  return (
    <>
      <Row title={title} sub={sub} tone={tone} control={button} />
      <div id={id} className="ds-disclosed" hidden={!isOpen}>
        {isOpen && children}
      </div>
    </>
  );
}
