// Who else is on the open page: their faces in the header, and a word for those who can't see them.
import { type ReactNode, useMemo } from 'react';
import { session } from '../../../core/session/session.ts';
import { useStore } from '../../../core/store.ts';
import { usePresenceAnnouncer } from '../../../editor/status/presence-announcer.tsx';
import { PresenceBar, type PresenceEntry } from '../../../editor/status/presence-bar.tsx';
import { type PersonOnPage, peopleOnPage } from './people-on-page.ts';

export function PagePeople(): ReactNode {
  const people = useStore(peopleOnPage);
  const me = useStore(session, ({ user }) => user?.id);
  const byWindow = useMemo(
    () => Object.fromEntries(people.map((person) => [person.windowId, person])),
    [people],
  );
  const announcer = usePresenceAnnouncer(byWindow, me);
  return (
    <>
      <PresenceBar people={useMemo(() => entriesOf(people), [people])} />
      {announcer}
    </>
  );
}

/** One entry for each person, however many windows they have; oneself first. */
function entriesOf(people: readonly PersonOnPage[]): PresenceEntry[] {
  const entries = new Map<string, PresenceEntry>();
  for (const { userId, displayName, avatarUrl, cursor, isSelf } of people) {
    const editing = cursor !== null || entries.get(userId)?.editing === true;
    entries.set(userId, { user: { userId, displayName, avatarUrl }, editing, isSelf });
  }
  return [...entries.values()].sort((a, b) => Number(b.isSelf) - Number(a.isSelf));
}
