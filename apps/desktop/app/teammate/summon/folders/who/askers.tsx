// Who can ask for the person's files, over all of their folders: each team and each firm in a row.
import { Building2, Users } from 'lucide-react';
import type { ReactNode } from 'react';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { type AccessTeam, type AskerRow, sendsKey, whoCanAsk } from '#shared/teammate/rules/access.ts';
import { admitsTeam } from '#shared/teammate/rules/rule-tests.ts';
import { Row, Section } from '../../../../core/kit/rows/rows.tsx';
import type { Translate } from '../../../../core/words/translate.ts';
import type { TeammateModel } from '../../../model/use-teammate.ts';
import { folderList } from '../../../thread/rail/folder-list.ts';
import type { Named } from '../mine/folder-rows.ts';
import { switchedTeam } from '../sharing/team-switch.ts';

/**
 * Turns the rows from whoCanAsk into a section, where each subtitle joins which folders can be
 * asked for with how files are sent. Teams are the workspaces of kind STANDARD, and one mapped
 * list serves both the rules and the later lookup of a row's team. A team's folder names are
 * worked out again from the rules, while a firm brings its names on the row.
 */
export interface AskersProps {
  t: Translate;
  locale: string;
  tm: Pick<TeammateModel, 'state'>;
  firms: readonly Named[];
}

/** Nothing where nobody can. */
export function Askers({ t, locale, tm, firms }: AskersProps): ReactNode {
  const { folders, workspaces } = tm.state;
  const teams = workspaces.filter(({ kind }) => kind === 'STANDARD').map(switchedTeam);
  const rows = whoCanAsk(folders, { teams, firms });
  if (rows.length === 0) return null;
  return (
    <Section title={t('teammate.folders.askers')} testId="folders-askers">
      {rows.map((row) => {
        const Icon = row.kind === 'team' ? Users : Building2;
        // Stays undefined for a firm, even if its id equalled a team's, and sendsKey gets it that
        // way.
        const team = teams.find(({ id }) => row.kind === 'team' && id === row.id);
        return (
          <Row
            key={`${row.kind} ${row.id}`}
            face={<Icon size={20} aria-hidden="true" />}
            title={<bdi>{row.name || t('teammate.folders.askersFirm')}</bdi>}
            sub={[...whatWords(row, folders, t, locale), howWords(row, team, t)].filter(Boolean).join(' · ')}
          />
        );
      })}
    </Section>
  );
}

/** What all of a team can ask for, and then what only some of its people can. */
function whatWords(row: AskerRow, rules: readonly FolderRule[], t: Translate, locale: string): string[] {
  // A firm matches no rules here: its folders come from row.names in the return below, so its
  // forSome is empty.
  const reached = row.kind === 'team' ? rules.filter((rule) => admitsTeam(rule, row.id)) : [];
  const forSome = reached.filter(({ audience }) => audience !== 'team').map(({ name }) => name);
  const forAll = reached.filter(({ audience }) => audience === 'team').map(({ name }) => name);
  // No names give an empty text, which the caller's filter drops, so no separator is left hanging.
  // Where folderList reports more than it lists, the second key is used with that count.
  const say = (names: readonly string[], key: string, keyForMore: string): string => {
    const { folders, more } = folderList(names, locale);
    if (names.length === 0) return '';
    return more > 0 ? t(keyForMore, { folders, count: String(more) }) : t(key, { folders });
  };
  return [
    say(row.kind === 'team' ? forAll : row.names, 'teammate.main.head.canAsk', 'teammate.main.head.canAskMore'),
    say(forSome, 'teammate.folders.askersPeople', 'teammate.folders.askersPeopleMore'),
  ];
}

/** Empty where the person decides about each file. */
function howWords({ folders, sendOwn, held }: AskerRow, team: AccessTeam | undefined, t: Translate): string {
  // Only a mix gets these words: 5 folders with 2 in sendOwn and 0 held end here, while 5 in
  // sendOwn go on to the key for 'own'.
  if (held === 0 && sendOwn > 0 && sendOwn < folders) return t('teammate.folders.askersSome');
  if (held + sendOwn === 0) return '';
  // Held outweighs sendOwn: 1 held and 2 in sendOwn give 'own-held' for the whole row.
  const { key, params } = sendsKey({ legacy: false, sends: held > 0 ? 'own-held' : 'own' }, team);
  return t(key, params);
}
