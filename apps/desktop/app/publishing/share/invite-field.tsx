// Whom to share with: typed, or picked from those who are suggested meanwhile.
import { type FormEvent, type KeyboardEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import type { Contact, ItemRole } from '#shared/service/sharing.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { UserAvatar } from '../../core/kit/people/user-avatar.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { beginsName, useSuggestions } from './contacts.ts';
import { RoleSelect } from './role-select.tsx';

export interface InviteFieldProps {
  /** Of its form, for a button elsewhere that sends it. */
  formId?: string;
  workspaceId: string | undefined;
  busy: boolean;
  /** Answers whether it went through; then the field is free for the next one. */
  onInvite(typed: string, picked: Contact | null, role: ItemRole): Promise<boolean>;
  /** Whether somebody stands there who isn't invited yet. */
  onWaiting?(isWaiting: boolean): void;
}

export function InviteField(props: InviteFieldProps): ReactNode {
  const { formId, workspaceId, busy, onInvite, onWaiting } = props;
  const { t } = useTranslation();
  const id = useId();
  const who = useRef<HTMLInputElement>(null);
  const [typed, setTyped] = useState('');
  const [picked, setPicked] = useState<Contact | null>(null);
  const [role, setRole] = useState<ItemRole>('EDITOR');
  const [isOpen, setOpen] = useState(false);
  const [marked, setMarked] = useState(-1);
  const suggestions = useSuggestions(typed, workspaceId);
  const isShown = isOpen && !picked && suggestions.length > 0;
  const isWaiting = typed.trim() !== '';
  useEffect(() => onWaiting?.(isWaiting), [isWaiting, onWaiting]);

  const pick = (contact: Contact): void => {
    setPicked(contact);
    setTyped(contact.displayName || contact.email || '');
    setOpen(false);
  };
  const submit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    setOpen(false);
    if (!(await onInvite(typed, picked, role))) return;
    // The next address may be there already.
    setTyped((now) => (now === typed ? '' : now));
    setPicked((now) => (now === picked ? null : now));
    // The button that was pressed has nothing to send any more. Whoever chooses a role already goes on with that.
    const { activeElement: now } = document;
    if (now === document.body || now?.matches('.shd-invite [type="submit"]')) who.current?.focus();
  };
  const onKeyDown = (event: KeyboardEvent): void => {
    // Enter ends a word that is being composed, as in Japanese.
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Escape' && isShown) {
      // Only the list closes.
      event.stopPropagation();
      setOpen(false);
    } else if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
      event.preventDefault();
      setOpen(true);
      const step = event.key === 'ArrowDown' ? 1 : -1;
      if (isShown) setMarked((now) => (now + step + suggestions.length) % suggestions.length);
      else setMarked(0);
    } else if (event.key === 'Enter' && isShown) {
      // The beginning of a name stands for the first who has it. Those with the letters elsewhere have to be picked.
      const chosen = suggestions[marked] ?? suggestions.find((one) => beginsName(typed, one));
      if (!chosen) return;
      event.preventDefault();
      pick(chosen);
    }
  };

  return (
    <form id={formId} className="shd-invite" onSubmit={(event) => void submit(event)}>
      <div className="shd-who">
        <input
          ref={who}
          className="ds-field"
          data-autofocus=""
          role="combobox"
          aria-label={t('shareDialog.who')}
          aria-expanded={isShown}
          aria-controls={`${id}-list`}
          aria-autocomplete="list"
          aria-activedescendant={isShown && marked >= 0 ? `${id}-${marked}` : undefined}
          placeholder={t('shareDialog.who')}
          autoComplete="off"
          autoCapitalize="none"
          spellCheck={false}
          dir="auto"
          data-testid="share-who"
          value={typed}
          onChange={(event) => {
            setTyped(event.target.value);
            setPicked(null);
            setMarked(-1);
            setOpen(true);
          }}
          onClick={() => setOpen(true)}
          onBlur={() => setOpen(false)}
          onKeyDown={onKeyDown}
        />
        {isShown && (
          <div
            id={`${id}-list`}
            className="shd-found ds-menu"
            role="listbox"
            aria-label={t('shareDialog.suggestions')}
          >
            {suggestions.map((contact, place) => (
              <div
                key={contact.email || contact.userId}
                id={`${id}-${place}`}
                role="option"
                aria-selected={place === marked}
                tabIndex={-1}
                onPointerDown={(event) => event.preventDefault()}
                onClick={() => pick(contact)}
              >
                <UserAvatar name={contact.displayName || contact.email} size={28} decorative />
                <span>
                  <strong dir="auto">{contact.displayName || contact.email}</strong>
                  {contact.displayName && contact.email && <small>{contact.email}</small>}
                </span>
              </div>
            ))}
          </div>
        )}
      </div>
      <RoleSelect label={t('shareDialog.theyMay')} role={role} onChoose={setRole} />
      <Button look="primary" type="submit" busy={busy} disabled={!isWaiting} testId="share-invite">
        {t('shareDialog.invite')}
      </Button>
    </form>
  );
}
