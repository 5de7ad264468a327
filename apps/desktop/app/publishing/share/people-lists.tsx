// Who has access: those with whom the folder is shared, whose role can be changed, and those who come through a folder
// above it.
import { Undo2, X } from 'lucide-react';
import type { ReactNode } from 'react';
import type { InheritedSection, ItemMember, ItemRole } from '#shared/service/sharing.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useArrival } from '../../core/kit/movement/arrival.ts';
import { UserAvatar } from '../../core/kit/people/user-avatar.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { avatarFill } from './avatar-fill.ts';
import type { ShareEntry } from './pending-changes.ts';
import { ROLE_WORDS, RoleSelect } from './role-select.tsx';
import { inheritedEntries } from './roles.ts';

const MOST_STAGGERED = 8;

export interface DirectListProps {
  entries: readonly ShareEntry[];
  /** Something is being sent. */
  disabled: boolean;
  onRole(entry: ShareEntry, role: ItemRole): void;
  onRemove(entry: ShareEntry): void;
  onUndo(entry: ShareEntry): void;
}

/**
 * Holds no state: it draws the entries it is given and reports each choice to the dialog, which
 * queues a change and hands down a new list. A known person who is removed stays as a row that can
 * be brought back, because entriesOf only flags them. Somebody who was merely queued disappears at
 * once, since removeEntry drops the addition itself.
 */
export function DirectList({ entries, disabled, onRole, onRemove, onUndo }: DirectListProps): ReactNode {
  const { t } = useTranslation();
  return (
    <ul className="shd-people" data-testid="share-people">
      {entries.map((entry) => {
        const { key, state, isRemoved, displayName: name } = entry;
        // Removal comes before the state, so an invited address that is taken away reads as
        // removed, not as invited. The value is also the end of a translation key, so a further
        // one needs its own words under shareDialog.state.
        const note = isRemoved
          ? 'removed'
          : state === 'member'
            ? null
            : state === 'invited'
              ? 'invited'
              : 'pending';
        // The attribute is left out by passing undefined; React would write false as the text
        // "false", and a selector for the bare attribute would match every row.
        return (
          <li key={key} data-removed={isRemoved || undefined}>
            <Face person={entry} color={state === 'member' ? undefined : avatarFill(name)} />
            {note && <small className="shd-note">{t(`shareDialog.state.${note}`)}</small>}
            {isRemoved ? (
              <IconButton label={t('shareDialog.keep', { name })} onClick={() => onUndo(entry)}>
                <Undo2 size={16} />
              </IconButton>
            ) : (
              <>
                <RoleSelect
                  label={t('shareDialog.roleOf', { name })}
                  role={entry.role}
                  disabled={disabled}
                  onChoose={(role) => onRole(entry, role)}
                />
                <IconButton
                  label={t('shareDialog.remove', { name })}
                  disabled={disabled}
                  onClick={() => onRemove(entry)}
                >
                  <X size={16} />
                </IconButton>
              </>
            )}
          </li>
        );
      })}
    </ul>
  );
}

export interface InheritedListProps {
  section: InheritedSection;
  /** As people read it. */
  name: string;
  /**
   * Those who have access to this folder itself, as the service reported them. Queued changes
   * aren't among them, so the roles below move only when the access is read anew.
   */
  direct: readonly ItemMember[];
}

/**
 * Read-only, because these rights are given in the folder above. The role shown is the higher of
 * the two: VIEWER above and EDITOR here gives EDITOR with the note that it was raised here, while
 * EDITOR above and VIEWER here stays EDITOR without a note.
 */
export function InheritedList({ section, name, direct }: InheritedListProps): ReactNode {
  const { t } = useTranslation();
  const list = useArrival<HTMLUListElement>(section.folderId, { cap: MOST_STAGGERED });
  return (
    <section className="shd-above">
      <h3>{t('shareDialog.through', { name })}</h3>
      <ul ref={list} className="shd-people">
        {inheritedEntries(section, direct).map((entry) => (
          <li key={entry.key} data-ds-item="">
            <Face person={entry} />
            <span className="shd-role">
              {t(ROLE_WORDS[entry.role] ?? 'shareDialog.roleViewer')}
              {entry.isUpgraded && ` · ${t('shareDialog.upgradedHere')}`}
            </span>
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * One person's picture and name, for both lists. The address is left out where it equals the name,
 * as with invited people, for whom entriesOf uses the address as both; it would stand there twice.
 */
function Face({ person, color }: { person: ItemMember; color?: string }): ReactNode {
  const { displayName, email, avatarUrl } = person;
  return (
    <>
      <UserAvatar name={displayName} avatarUrl={avatarUrl} size={30} color={color} decorative />
      <span className="shd-person">
        <strong dir="auto">{displayName}</strong>
        {email && email !== displayName && <small>{email}</small>}
      </span>
    </>
  );
}
