// The sheet of what goes without asking, with what the teammate's screen knows for it.
import { type ReactNode, useEffect, useMemo } from 'react';
import { grantedTeams } from '#shared/teammate/rules/rule-tests.ts';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { LayerProps } from '../../thread/extensions/extension.ts';
import { lastEnv } from '../cards/last-env.ts';
import { folderGrantsStore } from '../pieces/folder-grants-store.ts';
import { useRules } from '../pieces/follow-rules.ts';
import { setStandingRuleSink } from '../said/intercept.ts';
import type { FolderSwitch } from '../sheet/list.tsx';
import { WithoutAskingSheetHost } from '../sheet/sheet-host.tsx';
import { withoutAskingSheet } from '../sheet/sheet-store.ts';

const WithoutAskingSay = lazyNamed(() => import('../sheet/say.tsx'), 'WithoutAskingSay');

/**
 * Joins two sources for one sheet: the standing rules, and the folders' own modes and team grants.
 * Both can name the same thing, so the lists are freed of duplicates before they are handed on.
 */
export function WithoutAskingLayer({ tm, host }: Pick<LayerProps, 'tm' | 'host'>): ReactNode {
  const { t, locale } = useTranslation();
  const { rules } = useRules();
  const { folders, workspaces } = tm.state;
  // The sink is cleared on unmount, so that a rule said later doesn't open the sheet through a
  // layer that is gone.
  useEffect(() => {
    setStandingRuleSink(() => withoutAskingSheet.open('said'));
    return () => setStandingRuleSink(null);
  }, []);
  useEffect(() => folderGrantsStore.set(folders), [folders]);

  // One row for each pair of folder and team: a folder granted to two teams gives two rows. The
  // key joins path and team id because either alone can come twice.
  const folderSwitches = useMemo(
    () =>
      folders.flatMap((folder) =>
        grantedTeams(folder).map((teamId): FolderSwitch => {
          // An empty name falls back as well as a missing team, hence `||` and not `??`.
          const team = workspaces.find(({ id }) => id === teamId)?.name || t('teammate.remember.yourTeam');
          return {
            key: `${folder.path}|${teamId}`,
            folder: folder.name,
            line: {
              what: t('teammate.remember.row.folderAll', { folder: folder.name }),
              to: { kind: 'one', label: t('teammate.remember.row.teamAll', { team }) },
              note: t('teammate.remember.row.joinLater'),
            },
            // Takes back this team's grant alone; the folder's other rows stay.
            stop: () => tm.actions.setAccess(folder.path, { kind: 'grant', teamId, on: false }),
          };
        }),
      ),
    [folders, workspaces, tm.actions, t],
  );
  const inForce = rules.filter(({ on }) => on);
  // Topics are put into words first, so two that read alike end as one entry in the set below.
  const alwaysAsk = inForce
    .filter(({ effect }) => effect === 'hold')
    .flatMap(({ what }) => what.topics.map((topic) => t(`teammate.w3.ruleux.what.${topic}`)));
  // A lock counts only when it is against anyone. One against certain people is left out, since
  // others may still get the folder.
  const never = [
    ...folders.filter(({ mode }) => mode === 'never').map(({ name }) => name),
    ...inForce
      .filter(({ effect, who }) => effect === 'lock' && who.kind === 'anyone')
      .flatMap(({ what }) => what.folders),
  ];
  return (
    <WithoutAskingSheetHost
      t={t}
      locale={locale}
      alwaysAsk={[...new Set(alwaysAsk)]}
      never={[...new Set(never)]}
      folderSwitches={folderSwitches}
      onChangeAlwaysAsk={host.caps.shareFolders ? toSharing : undefined}
      say={<WithoutAskingSay t={t} locale={locale} thumbs={host.caps.searchesHere} />}
    />
  );
}

/** It may be open already, below this sheet. */
function toSharing(): void {
  // Closed first, because the sharing sheet may lie beneath and would stay covered. Without a last
  // environment nothing more is opened.
  withoutAskingSheet.close();
  lastEnv()?.openSheet('share');
}
