// Tells people who can't see the faces who has come to the page and who has left it.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import './presence.css';

export interface AnnouncedPerson {
  userId: string;
  displayName: string;
}

/** Gives the hidden region that speaks; `users` may hold a person more than once. */
export function usePresenceAnnouncer(
  users: Readonly<Record<string, AnnouncedPerson>>,
  me: string | null | undefined,
): ReactNode {
  const { t } = useTranslation();
  const [message, setMessage] = useState('');
  const before = useRef<Map<string, string> | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another language is no news about anybody.
  useEffect(() => {
    const now = present(users, me);
    const was = before.current;
    before.current = now;
    if (!was) return;
    const news = [
      ...namesOnlyIn(now, was).map((name) => t('presence.joined', { name })),
      ...namesOnlyIn(was, now).map((name) => t('presence.left', { name })),
    ];
    if (news.length > 0) setMessage(news.join(' '));
  }, [users, me]);

  return (
    <span className="ds-hidden-text" role="status" aria-live="polite">
      {message}
    </span>
  );
}

function present(users: Readonly<Record<string, AnnouncedPerson>>, me: string | null | undefined) {
  const names = new Map<string, string>();
  for (const { userId, displayName } of Object.values(users)) {
    if (userId && userId !== me && !names.has(userId)) names.set(userId, displayName);
  }
  return names;
}

function namesOnlyIn(people: Map<string, string>, others: Map<string, string>): string[] {
  return [...people].flatMap(([id, name]) => (name && !others.has(id) ? [name] : []));
}
