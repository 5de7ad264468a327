// Reads everybody to whom a file could be sent, once, and only when somebody is to get one.
import { useEffect, useMemo, useRef, useState } from 'react';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import type { ThreadEnv } from '../../thread/thread-env.ts';
import { sentTo } from '../sending/sent-to.ts';
import { buildPicker, type PickerData, type RecentPerson } from './picker-data.ts';

const PERSON = 'p:';

/** Null until it is there. A team whose people can't be read has none. */
export function usePickerData({ tm, host, locale, conn }: ThreadEnv, want: boolean): PickerData | null {
  const { workspaces, workspaceId, people, me, sent, received } = tm.state;
  const [byTeam, setByTeam] = useState<Record<string, readonly TeammatePerson[]> | null>(null);
  const isAsked = useRef(false);
  const isShown = useRef(false);
  const teams = useMemo(
    () => workspaces.filter(({ kind, enabled }) => kind !== 'PERSONAL' && enabled !== false),
    [workspaces],
  );
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  useEffect(() => {
    if (!want || isAsked.current) return;
    isAsked.current = true;
    const lists = teams.map(async ({ id }) => {
      if (id === workspaceId && people.length > 0) return [id, people] as const;
      return [id, await host.people(id).catch(() => [])] as const;
    });
    void Promise.all(lists).then((read) => isShown.current && setByTeam(Object.fromEntries(read)));
  }, [want, teams, workspaceId, people, host]);

  return useMemo(() => {
    if (!byTeam) return null;
    const meId = me?.userId ?? null;
    const recent: RecentPerson[] = [
      ...sentTo().flatMap((key, at) =>
        key.startsWith(PERSON) ? { userId: key.slice(PERSON.length), at: Date.now() - at } : [],
      ),
      ...sent.map((ask) => ({ userId: ask.targets[0]?.ownerId ?? '', ...timeAndTeam(ask) })),
      ...received.map((ask) => ({ userId: ask.requester.userId, ...timeAndTeam(ask) })),
    ];
    const others = recent.filter(({ userId }) => userId && userId !== meId);
    return buildPicker({ meId, workspaces: teams, byTeam, recent: others, connections: conn.list }, locale);
  }, [byTeam, me, teams, sent, received, conn.list, locale]);
}

function timeAndTeam({ createdAt, workspaceId }: { createdAt: string; workspaceId?: string }) {
  return { at: Date.parse(createdAt) || 0, ...(workspaceId && { workspaceId }) };
}
