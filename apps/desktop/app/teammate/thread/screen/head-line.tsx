// Below the name of a thread: what the other person can ask for, or how many are in the team.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { hasSlot } from '../extensions/layers.tsx';
import { firstOf, teamHead } from '../people/names.ts';
import { folderList } from '../rail/folder-list.ts';
import { type TeamShare, useTeamShare } from '../reach/use-team-share.ts';
import type { ScreenEnv } from '../thread-env.ts';
import { boldLead } from './bold-lead.tsx';

export function HeadLine({ env }: { env: ScreenEnv }): ReactNode {
  const { t, tm, host, th, openSheet } = env;
  const share = useTeamShare(tm, host);
  if (th.kind === 'team') {
    const { people, on } = teamCounts(env);
    return <small>{t('teammate.thread.head.counts', { people: String(people), on: String(on) })}</small>;
  }
  const words = share.active && share.teamId ? canAskWords(env, share) : '';
  if (!words) return null;
  const shown = share.namesFor(th.userId!).length > 0 ? words : boldLead(words);
  if (!hasSlot('share')) return <small>{shown}</small>;
  return (
    <Button className="tt-head-line" title={words} onClick={() => openSheet('share-theirs')}>
      <span>{shown}</span>
    </Button>
  );
}

/** Empty for a thread that isn't a person's, and for whoever has left the team. */
export function canAskWords({ t, locale, th }: ScreenEnv, { namesFor }: Pick<TeamShare, 'namesFor'>): string {
  if (th.kind !== 'person' || !th.userId || th.hasLeft) return '';
  const names = namesFor(th.userId);
  if (names.length === 0) return t('teammate.thread.head.letAsk', { name: firstOf(th.name) });
  const { folders, more } = folderList(names, locale);
  return more > 0
    ? t('teammate.main.head.canAskMore', { folders, count: String(more) })
    : t('teammate.main.head.canAsk', { folders });
}

/** How many are in the team, oneself among them, and how many of their computers can answer now. */
export function teamCounts({ teamCounts: given, tm }: Pick<ScreenEnv, 'teamCounts' | 'tm'>): {
  people: number;
  on: number;
} {
  if (given) return given;
  const { people } = tm.state;
  const head = teamHead(people);
  return {
    people: head.key === 'alone' ? 1 : head.key === 'pair' ? 2 : head.count,
    on: people.filter(({ online, devices }) => online && devices.some(({ kind }) => kind === 'agent')).length,
  };
}
