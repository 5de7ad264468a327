// Who sees a new folder: only its maker, or everyone in the workspace.
import { ArrowRight, Check, Lock, Users } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useState } from 'react';
import { QuietPrimary } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import './scope-rows.css';

export type AccessScope = 'PRIVATE' | 'OPEN';

/** Nobody shows a folder to others by accident. */
export const DEFAULT_NEW_SCOPE: AccessScope = 'PRIVATE';

/**
 * Hidden from screen readers, as the text of the option already says what the icon shows.
 */
export function LockIcon({ size = 18 }: { size?: number }): ReactNode {
  return <Lock size={size} strokeWidth={1.8} aria-hidden="true" />;
}

export function PeopleIcon({ size = 18 }: { size?: number }): ReactNode {
  return <Users size={size} strokeWidth={1.8} aria-hidden="true" />;
}

/** Notes what the person did in a create flow. */
export type RecordAction = (action: string, detail: Record<string, unknown>) => void;

/**
 * The choice is held by the caller: `value` must follow `onChange`, or the mark stays where it
 * was.
 */
export interface ScopeRowsProps {
  value: AccessScope;
  onChange(scope: AccessScope): void;
  workspaceName: string;
  /** A double press chooses and confirms at once. */
  onPick?(scope: AccessScope): void;
  recordFlowAction?: RecordAction;
}

export function ScopeRows({
  value,
  onChange,
  workspaceName: workspace,
  onPick,
  recordFlowAction,
}: ScopeRowsProps): ReactNode {
  const { t } = useTranslation();
  const choose = (scope: AccessScope): void => {
    // Only a real change is recorded, though `onChange` is called either way. With PRIVATE chosen,
    // pressing PRIVATE records nothing and pressing OPEN records `{ scope: 'OPEN' }`.
    if (scope !== value) recordFlowAction?.('workspace_scope', { scope });
    onChange(scope);
  };
  return (
    <div className="sc-rows" role="radiogroup" aria-label={t('scopeChoice.title')}>
      <ScopeOption
        scope="PRIVATE"
        value={value}
        name={t('scopeChoice.private')}
        more={t('scopeChoice.privateMeta')}
        onChoose={choose}
        onPick={onPick}
      />
      <ScopeOption
        scope="OPEN"
        value={value}
        name={t('scopeChoice.open', { workspace })}
        more={t('scopeChoice.openMeta', { workspace })}
        onChoose={choose}
        onPick={onPick}
      />
    </div>
  );
}

interface ScopeOptionProps {
  scope: AccessScope;
  value: AccessScope;
  name: string;
  more: string;
  onChoose(scope: AccessScope): void;
  onPick?(scope: AccessScope): void;
}

/** One of the two. Any arrow key goes to the other, and Enter on the chosen one confirms. */
export function ScopeOption({ scope, value, name, more, onChoose, onPick }: ScopeOptionProps): ReactNode {
  const isChosen = scope === value;
  const onKeyDown = (event: KeyboardEvent<HTMLButtonElement>): void => {
    // Enter on a button also fires a click, which would merely choose the same option again, so it
    // is prevented here. On an option not yet chosen, Enter passes through and that click chooses
    // it.
    if (event.key === 'Enter' && isChosen) {
      event.preventDefault();
      // Without `onPick`, the form around the option is submitted. `requestSubmit` runs validation
      // and the submit event as a submit button would; outside a form nothing happens.
      if (onPick) onPick(scope);
      else event.currentTarget.form?.requestSubmit();
      return;
    }
    if (!event.key.startsWith('Arrow')) return;
    // Keeps the arrow key from scrolling what lies around.
    event.preventDefault();
    onChoose(scope === 'OPEN' ? 'PRIVATE' : 'OPEN');
    // The first option has a next sibling, and the second has none and falls back to the previous
    // one. This holds only while the two buttons are the sole children of the group.
    const other = event.currentTarget.nextElementSibling ?? event.currentTarget.previousElementSibling;
    (other as HTMLElement | null)?.focus();
  };
  // Only the chosen option is in the tab order, so Tab stops once at the group and the arrows move
  // within it. A tabIndex of -1 still lets `focus()` reach the other one.
  return (
    <button
      type="button"
      role="radio"
      className="sc-row"
      aria-checked={isChosen}
      tabIndex={isChosen ? 0 : -1}
      data-testid={`scope-${scope}`}
      onClick={() => onChoose(scope)}
      onDoubleClick={() => onPick?.(scope)}
      onKeyDown={onKeyDown}
    >
      {scope === 'OPEN' ? <PeopleIcon /> : <LockIcon />}
      <span>
        <b>{name}</b>
        <small>{more}</small>
      </span>
      <Check className="sc-check" size={17} aria-hidden="true" />
    </button>
  );
}

export interface ScopeStepProps {
  workspaceName: string;
  onConfirm(scope: AccessScope): void;
  recordFlowAction?: RecordAction;
}

/** The choice as a step of a create flow. */
export function ScopeStep({ workspaceName, onConfirm, recordFlowAction }: ScopeStepProps): ReactNode {
  const { t } = useTranslation();
  // Starts at PRIVATE, so continuing at once confirms that. The button passes this state, while a
  // double press or Enter passes the scope of the option itself.
  const [scope, setScope] = useState(DEFAULT_NEW_SCOPE);
  return (
    <div className="sc-step">
      <ScopeRows
        value={scope}
        onChange={setScope}
        onPick={onConfirm}
        workspaceName={workspaceName}
        recordFlowAction={recordFlowAction}
      />
      <div className="sc-dock">
        <QuietPrimary data-autofocus="" onClick={() => onConfirm(scope)}>
          {t('common.continue', { defaultValue: 'Continue' })}
          <ArrowRight size={16} aria-hidden="true" />
        </QuietPrimary>
      </div>
    </div>
  );
}
