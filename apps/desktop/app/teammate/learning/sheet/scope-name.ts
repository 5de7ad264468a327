/*
 * Turns a scope into the name shown for it. scopeWho splits it into kind and id; a firm is then
 * looked up among the connections, a person in the team and after that among those who sent asks.
 * A general word stands in where nobody is found.
 */
import { scopeWho } from '#shared/teammate/learning/learned.ts';
import type { StepContext } from '../../settings/stack/step-context.ts';

/** Whose asks they are, as the person knows them. */
export function scopeName(scope: string, { tm, conn, t }: Pick<StepContext, 'tm' | 'conn' | 't'>): string {
  const { kind, id } = scopeWho(scope);
  if (kind === 'self') return t('teammate.learn.self');
  const { people, received } = tm.state;
  if (kind === 'firm') {
    const { side, firm, person, label } = conn.list.find((one) => one.id === id) ?? {};
    // `side` decides which end of the connection is named: on the firm's side it is the person, or
    // else the label, otherwise the firm. An empty name also falls through to the general word
    // below.
    const name = side === 'firm' ? (person?.displayName ?? label) : firm?.name;
    return name || t('teammate.learn.someone');
  }
  // Somebody may have left the team since.
  const asker = received.find(({ requester }) => requester.userId === id)?.requester;
  return (
    people.find(({ userId }) => userId === id)?.displayName ?? asker?.displayName ?? t('teammate.learn.someone')
  );
}
