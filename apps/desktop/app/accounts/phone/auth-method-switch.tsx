// Chooses between an email address and a phone number, where no list of providers offers the other way.
import { type KeyboardEvent, type ReactNode, useRef } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import './phone.css';

export type AuthMethod = 'email' | 'phone';

export interface AuthMethodSwitchProps {
  method: AuthMethod;
  /**
   * The parent holds the choice: nothing changes here until it passes a new `method`.
   */
  onChoose(method: AuthMethod): void;
}

export function AuthMethodSwitch({ method, onChoose }: AuthMethodSwitchProps): ReactNode {
  const { t } = useTranslation();
  const group = useRef<HTMLDivElement>(null);
  // There are two options, so an arrow key in any direction leads to the other one. The default is
  // prevented so that the page doesn't scroll.
  const move = (event: KeyboardEvent): void => {
    if (!event.key.startsWith('Arrow')) return;
    event.preventDefault();
    const other = method === 'email' ? 'phone' : 'email';
    // Focus goes along with the choice. The other button still has a tabIndex of -1 at this
    // moment, which keeps it out of the Tab order but lets a script focus it.
    group.current?.querySelector<HTMLElement>(`[data-method="${other}"]`)?.focus();
    onChoose(other);
  };
  // The chosen option alone can be reached with Tab, so the group is a single stop, as is usual
  // for radio buttons.
  const option = (own: AuthMethod, label: string) => (
    <button
      type="button"
      role="radio"
      aria-checked={own === method}
      tabIndex={own === method ? 0 : -1}
      data-method={own}
      onClick={() => onChoose(own)}
    >
      {label}
    </button>
  );
  return (
    <div
      ref={group}
      className="ph-switch"
      role="radiogroup"
      aria-label={t('phoneSignIn.methodLabel')}
      data-chosen={method}
      onKeyDown={move}
    >
      <span className="ph-thumb" aria-hidden="true" />
      {option('email', t('phoneSignIn.methodEmail'))}
      {option('phone', t('phoneSignIn.methodPhone'))}
    </div>
  );
}
