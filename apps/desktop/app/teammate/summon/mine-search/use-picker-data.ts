// Reads everybody to whom a file could be sent, and only when somebody is to get one.
import { useEffect, useMemo, useRef, useState } from 'react';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import type { ThreadEnv } from '../../thread/thread-env.ts';
import { sentTo } from '../sending/sent-to.ts';
import { buildPicker, type PickerData, type RecentPerson } from './picker-data.ts';

/**
 * Must match the prefix that useRowSends puts before the user id when it notes a sending; keys
 * without it are skipped.
 */
const PERSON = 'p:';

/** Null until it is there. A team whose people can't be read has none until the next connection. */
export function usePickerData({ tm, host, locale, conn }: ThreadEnv, want: boolean): PickerData | null {
  const { workspaces, workspaceId, people, me, sent, received, connected } = tm.state;
  // By team id: a missing entry is not read yet, while an empty list counts as read.
  const [others, setOthers] = useState<Readonly<Record<string, readonly TeammatePerson[]>>>({});
  // Teams whose read is under way or done, so that a rerun of the effect doesn't read them twice.
  const asked = useRef(new Set<string>());
  const teams = useMemo(
    () => workspaces.filter(({ kind, enabled }) => kind !== 'PERSONAL' && enabled !== false),
    [workspaces],
  );
  // The current team's people come from the state; while that list is empty, the team is read like
  // the others.
  const here = people.length > 0 ? workspaceId : null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new connection reads what failed before.
  useEffect(() => {
    for (const { id } of want ? teams : []) {
      if (id === here || asked.current.has(id)) continue;
      asked.current.add(id);
      const put = (read: readonly TeammatePerson[]): void => setOthers((all) => ({ ...all, [id]: read }));
      host.people(id).then(put, () => {
        // Forgotten so that a later run can try again, while the empty list keeps one failed team
        // from holding up the whole picker.
        asked.current.delete(id);
        put([]);
      });
    }
  }, [want, teams, here, host, connected]);

  return useMemo(() => {
    // The current team is spread last, so its live list wins over a copy read earlier.
    const byTeam = { ...others, ...(here && { [here]: people }) };
    if (!want || teams.some(({ id }) => !byTeam[id])) return null;
    const meId = me?.userId ?? null;
    // Noted sendings carry no time, so their place makes one: index 0 gets now and index 2 gets
    // now minus 2 ms, which keeps their order.
    const recent: RecentPerson[] = [
      ...sentTo().flatMap((key, at) =>
        key.startsWith(PERSON) ? { userId: key.slice(PERSON.length), at: Date.now() - at } : [],
      ),
      ...sent.map((ask) => ({ userId: ask.targets[0]?.ownerId ?? '', ...timeAndTeam(ask) })),
      ...received.map((ask) => ({ userId: ask.requester.userId, ...timeAndTeam(ask) })),
    ];
    // Drops the person themselves and asks without a target, whose user id is empty.
    const known = recent.filter(({ userId }) => userId && userId !== meId);
    return buildPicker({ meId, workspaces: teams, byTeam, recent: known, connections: conn.list }, locale);
  }, [want, others, here, people, me, teams, sent, received, conn.list, locale]);
}

function timeAndTeam({ createdAt, workspaceId }: { createdAt: string; workspaceId?: string }) {
  // A date that can't be parsed counts as 0, the oldest, since NaN would upset comparisons.
  return { at: Date.parse(createdAt) || 0, ...(workspaceId && { workspaceId }) };
}
