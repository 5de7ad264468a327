// The faces of everybody else on the open page. Pressed, they tell who is who and who is writing.
import { type ReactNode, useId } from 'react';
import { UserAvatar } from '../../core/kit/people/user-avatar.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { presenceColor } from './presence-color.ts';
import './presence.css';

export interface PresenceEntry {
  /**
   * The userId is the React key in both lists and the seed of the colour, so a person should come
   * only once in `people`.
   */
  user: { userId: string; displayName: string; avatarUrl: string | null };
  /** The person is editing at this moment. */
  editing: boolean;
  isSelf: boolean;
}

/**
 * With six others, the button shows four faces and "+2"; the list still has a row for each of
 * them.
 */
const MOST_FACES = 4;

/** Nothing while the person is alone. */
export function PresenceBar({ people }: { people: readonly PresenceEntry[] }): ReactNode {
  const { t } = useTranslation();
  // Ties the button to its list, so that the browser opens and closes it without any state here.
  const rosterId = useId();
  // Only the button leaves the reader out. The rows are made from `people`, where the reader
  // appears as "You".
  const others = people.filter((entry) => !entry.isSelf);
  if (others.length === 0) return null;
  // Holds also those beyond the shown faces, as label and as tooltip.
  const names = others.map(({ user }) => user.displayName).join(', ');
  return (
    <>
      <button
        type="button"
        className="pr-faces"
        popoverTarget={rosterId}
        aria-label={t('presence.alsoHere', { names })}
        title={names}
        data-testid="presence"
      >
        {others.slice(0, MOST_FACES).map(({ user }) => (
          <Face key={user.userId} user={user} size={26} />
        ))}
        {others.length > MOST_FACES && <span className="pr-more">+{others.length - MOST_FACES}</span>}
      </button>
      <ul id={rosterId} popover="auto" className="pr-roster" aria-label={t('presence.title')}>
        {people.map((entry) => (
          <RosterRow key={entry.user.userId} entry={entry} />
        ))}
      </ul>
    </>
  );
}

/**
 * The reader's own row never carries the editing mark, even when `editing` is true.
 */
function RosterRow({ entry: { user, editing, isSelf } }: { entry: PresenceEntry }): ReactNode {
  const { t } = useTranslation();
  return (
    <li className="pr-row">
      <Face user={user} size={20} />
      <span className="pr-name">{isSelf ? t('presence.you') : user.displayName}</span>
      {editing && !isSelf && <span className="pr-editing">{t('presence.editingNow')}</span>}
    </li>
  );
}

/**
 * The colour hangs on the userId, so it is the same in button and list and outlives a change of
 * name.
 */
function Face({ user, size }: { user: PresenceEntry['user']; size: number }): ReactNode {
  const { userId, displayName, avatarUrl } = user;
  return (
    <UserAvatar name={displayName} avatarUrl={avatarUrl} size={size} color={presenceColor(userId)} decorative />
  );
}
