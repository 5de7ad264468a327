// What the tabs of the workspace settings are drawn with.
import { ChevronDown } from 'lucide-react';
import { type ReactNode, useEffect, useId, useState } from 'react';
import type { WorkspaceRole } from '#shared/service/workspace-admin.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { DrawnCheck } from '../../core/kit/marks/drawn-check.tsx';
import { splitEmphasis } from '../../core/kit/type/stream-theme.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import './blocks.css';

/**
 * Ends up in a `data-tone` attribute for the stylesheet. Without a tone the value is undefined,
 * and React leaves the attribute out.
 */
type Tone = 'danger';

/**
 * `splitEmphasis` divides the title in two, and the second part gets the accent style. Titles are
 * therefore passed as plain strings, not as nodes.
 */
export function TabHeader(props: {
  title: string;
  lede?: ReactNode;
  tone?: Tone;
  children?: ReactNode;
}): ReactNode {
  const { lead, accent } = splitEmphasis(props.title);
  return (
    <div className="wss-head" data-tone={props.tone}>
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
 * The heading bar is drawn only if there is a title or an aside, so a bare section starts directly
 * with its content. Rows go inside the sheet by default; `sheet={false}` puts the children
 * straight into the section.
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
    <section className="wss-section" data-testid={testId}>
      {(title || aside) && (
        <div className="wss-section-head">
          <h4>{title}</h4>
          {aside}
        </div>
      )}
      {sheet ? <div className="wss-sheet">{children}</div> : children}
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
 * With `labels` the title is a real label, so a click on it focuses the control with that id;
 * otherwise it is only bold text. `stack || undefined` matters because React would write a false
 * `data-stack` out as "false", and a selector for the bare attribute would still match it.
 */
export function Row({ title, sub, control, labels, stack, tone, face }: RowProps): ReactNode {
  return (
    <div className="wss-row" data-stack={stack || undefined} data-tone={tone}>
      {face}
      <div className="wss-row-text">
        {labels ? <label htmlFor={labels}>{title}</label> : <strong>{title}</strong>}
        {sub && <small>{sub}</small>}
      </div>
      {control && <div className="wss-control">{control}</div>}
    </div>
  );
}

/** Says that something was saved, each time that `nonce` changes. */
export function SavedCheck(props: { nonce: number; label: string; durationMs?: number }): ReactNode {
  const { nonce, label, durationMs = 2400 } = props;
  // Holds the nonce whose message is on view; 0 means that nothing is shown.
  const [shown, setShown] = useState(0);
  // A nonce of 0, as before the first save, shows nothing. Each new nonce restarts the full time,
  // because the cleanup cancels the timer before it. With 2400 ms and a second save after 1000 ms,
  // the message stays until 3400 ms instead of vanishing at 2400. The cleanup also stops the timer
  // on unmount.
  useEffect(() => {
    setShown(nonce);
    if (!nonce) return;
    const timer = setTimeout(() => setShown(0), durationMs);
    return () => clearTimeout(timer);
  }, [nonce, durationMs]);
  // The outer status element stays mounted while empty, so that screen readers notice text
  // arriving in it. The inner key is the nonce, so a second save in quick succession mounts a
  // fresh mark instead of keeping the old one.
  return (
    <span className="wss-saved" role="status">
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
 * The caller owns `isOpen`; this only reports clicks through `onToggle`. The content is unmounted
 * while closed, so state kept inside it is lost, and whatever must survive closing belongs in the
 * caller. The wrapper with the id stays, so `aria-controls` always has a target.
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
      className="wss-disclose"
      data-tone={tone}
      aria-expanded={isOpen}
      aria-controls={id}
      onClick={onToggle}
    >
      {action}
      <ChevronDown size={16} aria-hidden="true" />
    </Button>
  );
  return (
    <>
      <Row title={title} sub={sub} tone={tone} control={button} />
      <div id={id} className="wss-disclosed" hidden={!isOpen}>
        {isOpen && children}
      </div>
    </>
  );
}

/**
 * Typed as a full record, so a role added to `WorkspaceRole` doesn't compile until it has a label
 * here.
 */
const ROLE_LABELS: Record<WorkspaceRole, string> = {
  OWNER: 'workspaceSettings.roleOwner',
  ADMIN: 'workspaceSettings.roleAdmin',
  EDITOR: 'workspaceSettings.roleUser',
  VIEWER: 'workspaceSettings.roleViewer',
};

/** The key of a role's name. */
export function roleLabel(role: string): string {
  // The cast lets through a role that this table doesn't list; such a role is shown with the label
  // of EDITOR instead of an empty one.
  return ROLE_LABELS[role as WorkspaceRole] ?? ROLE_LABELS.EDITOR;
}

/**
 * A controlled select: the choice changes only when the caller passes a new `chosen`. The cast of
 * the event's value holds because the options are built from `roles` alone.
 */
export function RoleSelect(props: {
  label: string;
  roles: readonly WorkspaceRole[];
  chosen: WorkspaceRole;
  disabled?: boolean;
  onChoose(role: WorkspaceRole): void;
}): ReactNode {
  const { t } = useTranslation();
  return (
    <span className="ds-choice wss-role">
      <select
        aria-label={props.label}
        value={props.chosen}
        disabled={props.disabled}
        onChange={(event) => props.onChoose(event.target.value as WorkspaceRole)}
      >
        {props.roles.map((role) => (
          <option key={role} value={role}>
            {t(roleLabel(role))}
          </option>
        ))}
      </select>
    </span>
  );
}
