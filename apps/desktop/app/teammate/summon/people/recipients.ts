// Whom a file can be sent to, as the grid shows them.

import type { SendAddress } from '#shared/teammate/records/own-sends.ts';
import { fold } from '#shared/text/fold.ts';
import type { Translation } from '../../../core/words/provider.tsx';
import type { DirectoryPerson, DirectoryTeam, PeopleDirectory } from './directory.ts';

export interface Recipient {
  /** "t:" and the workspace's id, or "p:" and the person's. */
  key: string;
  kind: 'team' | 'person';
  name: string;
  /** In running text. */
  called: string;
  /** How many are in the team; the person's first team. */
  sub: string;
  avatarUrl: string | null;
  userId: string | null;
  workspaceId: string;
  people: number;
  to: SendAddress;
}

/** Them, with the size of each team in words. */
export function recipientsIn(
  { t, locale }: Pick<Translation, 't' | 'locale'>,
  directory: PeopleDirectory,
): Recipient[] {
  return recipientsFrom(directory, (n) =>
    n === 1 ? t('teammate.w3.send.size_one') : t('teammate.w3.send.size', { n: n.toLocaleString(locale) }),
  );
}

/** Teams first. Whoever shares no workspace can't be sent anything. */
export function recipientsFrom(directory: PeopleDirectory, sizeWord: (count: number) => string): Recipient[] {
  const { teams, people } = directory;
  return [
    ...teams.filter(({ others }) => others > 0).map((team) => teamRecipient(team, sizeWord(team.others))),
    ...people
      .filter(({ workspaceIds }) => workspaceIds.length > 0)
      .map((person) => {
        const first = teams.find(({ workspaceId }) => workspaceId === person.workspaceIds[0]);
        return personRecipient(person, first?.name);
      }),
  ];
}

function teamRecipient({ workspaceId, name, others }: DirectoryTeam, sub: string): Recipient {
  return {
    key: `t:${workspaceId}`,
    kind: 'team',
    name,
    called: name,
    sub,
    avatarUrl: null,
    userId: null,
    workspaceId,
    people: others,
    to: { team: workspaceId },
  };
}

/** In the first workspace that they share. */
export function personRecipient(person: DirectoryPerson, sub = ''): Recipient {
  const { userId, name, called, avatarUrl, workspaceIds } = person;
  return {
    key: `p:${userId}`,
    kind: 'person',
    name,
    called,
    sub,
    avatarUrl,
    userId,
    workspaceId: workspaceIds[0] ?? '',
    people: 1,
    to: { userId },
  };
}

/** By the beginning of any word, or by any part of the name. */
export function filterRecipients(list: readonly Recipient[], query: string): Recipient[] {
  const wanted = folded(query.trim());
  if (!wanted) return [...list];
  return list.filter(({ name, sub }) => {
    const words = folded(`${name} ${sub}`).split(/\s+/);
    return words.some((word) => word.startsWith(wanted)) || folded(name).includes(wanted);
  });
}

/** The keys of those who are called alike: only `sub` tells them apart. */
export function sameNames(list: readonly Recipient[]): Set<string> {
  const groups = Map.groupBy(list, ({ name }) => name.normalize('NFC').trim().toLocaleLowerCase());
  return new Set(
    [...groups.values()].filter(({ length }) => length > 1).flatMap((all) => all.map((one) => one.key)),
  );
}

/** Those who were sent something lately, then the others in their order. */
export function recentFirst(list: readonly Recipient[], recent: readonly string[]): Recipient[] {
  const first = [...new Set(recent)].flatMap((key) => list.find((one) => one.key === key) ?? []);
  return [...first, ...list.filter((one) => !first.includes(one))];
}

const folded = (text: string) => fold(text.normalize('NFC'));
