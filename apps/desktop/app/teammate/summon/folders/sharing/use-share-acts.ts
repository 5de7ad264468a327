// What the person does on the sharing screen. One thing after another; a failure changes nothing, and is said.
import { useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { type AddOutcome, addOutcome } from '#shared/teammate/rules/access.ts';
import { autoGrant } from '#shared/teammate/rules/rule-tests.ts';
import { showToast } from '../../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { pickFailure } from '../../../hosts/pick-failure.ts';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';
import type { TeammateModel } from '../../../model/use-teammate.ts';
import { nameBook } from '../../../rules/client/name-book.ts';
import { rulesClient } from '../../../rules/client/rules-client.ts';
import { rulesNames } from '../../../rules/client/rules-names.ts';
import type { StandingRule } from '../../../rules/client/types.ts';
import type { TeamShare } from '../../../thread/reach/use-team-share.ts';
import type { Named } from '../mine/folder-rows.ts';
import type { OtherFolderRow } from './sharing-home.ts';
import type { TeamSwitchState } from './team-switch.ts';

export interface ShareActsGiven {
  t: Translate;
  tm: TeammateModel;
  host: TeammateHost;
  /** Null for the person alone. */
  team: Named | null;
  /** The firm that is looked at: what is shared here is for it. */
  firm?: Named | null;
  share: Pick<TeamShare, 'removeFromTeam'>;
  inBrowser: boolean;
  /** The browser's own way to pick a folder. */
  pickInBrowser?: (() => Promise<FolderRule | null>) | undefined;
  teamSwitch: Pick<TeamSwitchState, 'allow'>;
  /** The team lets nothing go without asking. */
  ceilingOff: boolean;
  canLift: boolean;
  say(text: string): void;
}

export interface ShareActs {
  /** "new", the key of a row, or "auto:" or "close:" and a path. */
  busy: string | null;
  /** The path of the folder that has just come. */
  added: string | null;
  addFolder(): Promise<void>;
  share(row: OtherFolderRow): Promise<void>;
  /** The team can't ask for it any more, until the person takes that back. */
  close(folder: FolderRule): Promise<void>;
  /** Whether its files go to the team without a question. */
  setAuto(folder: FolderRule, on: boolean): Promise<void>;
}

const log = createLogger('teammate');

export function useShareActs(given: ShareActsGiven): ShareActs {
  const { t, tm, host, team, share, inBrowser, pickInBrowser, teamSwitch, ceilingOff, canLift, say } = given;
  const { firm = null } = given;
  const [busy, setBusy] = useState<string | null>(null);
  const marks = useRef(new Set<string>());
  const line = useRef<Promise<void> | null>(null);
  const [added, setAdded] = useState<string | null>(null);

  /** What is pressed while something else is on its way waits its turn. Pressed twice, it is done once. */
  async function whileBusy(mark: string, act: () => Promise<void>, onFailure: (error: unknown) => void) {
    if (marks.current.has(mark)) return;
    marks.current.add(mark);
    const before = line.current;
    const turn = (async () => {
      if (before) await before;
      setBusy(mark);
      try {
        await act();
      } catch (error) {
        onFailure(error);
      } finally {
        marks.current.delete(mark);
        setBusy(null);
      }
    })();
    line.current = turn;
    await turn;
    if (line.current === turn) line.current = null;
  }

  /** With it went the team's right to files without a question, and the rules for a folder that nobody else could ask for. */
  async function reopen(before: FolderRule, teamId: string, rules: readonly StandingRule[]): Promise<void> {
    try {
      // Others may have been closed out since.
      await tm.actions.setAccess(before.path, { kind: 'addTeam', teamId });
      if (autoGrant(before, teamId))
        await tm.actions.setAccess(before.path, { kind: 'grant', teamId, on: true });
      const client = rulesClient();
      for (const rule of await client.list()) {
        const was = rules.find(({ id, on }) => id === rule.id && on);
        // Where two folders have one name, rules say more of it.
        if (was && lostByClosing(rule, was, nameBook(rulesNames()).folderName(before.path)))
          await client.update(rule.id, { on: true, reopenedTo: teamId });
      }
    } catch {
      say(t('teammate.shared.updateFailed'));
    }
  }

  async function letFirmAsk({ path, mode }: FolderRule, connectionId: string): Promise<void> {
    // Nobody could ask there: nobody else can now.
    if (mode === 'never')
      await tm.actions.updateFolder(path, { mode: 'ask', workspaceIds: [], connectionIds: [connectionId] });
    else await tm.actions.setAccess(path, { kind: 'firm', connectionId, on: true });
  }

  return {
    busy,
    added,
    addFolder: () =>
      whileBusy(
        'new',
        async () => {
          const before = new Map(tm.state.folders.map((folder) => [folder.path, folder]));
          const pick = (inBrowser && pickInBrowser) || (() => tm.actions.addFolder(firm ? null : team?.id));
          const folder = await pick();
          if (!folder) return;
          if (firm) {
            await letFirmAsk(folder, firm.id);
            setAdded(folder.path);
            return say(t('teammate.share.home.addedTo', { name: folder.name, team: firm.name }));
          }
          const outcome = addOutcome(before.get(folder.path), folder, team?.id);
          log.info('[share-home] add folder', { outcome, team: team !== null });
          if (outcome !== 'not-shared') setAdded(folder.path);
          say(t(addedKey(folder, outcome, team), { name: folder.name, ...(team && { team: team.name }) }));
        },
        (error) => {
          log.warn('[share-home] add folder failed', { code: errCode(error) });
          say(t(pickFailure(error, refusedKey(errCode(error), inBrowser))));
        },
      ),

    share: ({ key, name, folder, suggestion }) =>
      whileBusy(
        key,
        async () => {
          if (folder) {
            if (firm) await letFirmAsk(folder, firm.id);
            else if (team) await tm.actions.setAccess(folder.path, { kind: 'addTeam', teamId: team.id });
            else await tm.actions.updateFolder(folder.path, { mode: 'ask' });
            setAdded(folder.path);
          } else if (suggestion && host.shareSuggestedFolder) {
            await host.shareSuggestedFolder(suggestion.path, team ? { workspaceIds: [team.id] } : undefined);
            setAdded(suggestion.path);
            say(t('teammate.try.suggest.shared', { name }));
          }
        },
        (error) => {
          log.warn('[share-home] share failed', { code: errCode(error) });
          say(t('teammate.shared.updateFailed'));
        },
      ),

    async close({ path, name }) {
      if (!team) return;
      const { id: teamId, name: teamName } = team;
      await whileBusy(
        `close:${path}`,
        async () => {
          // As they are before the folder is closed, which nobody waits for.
          const rules = rulesClient()
            .list()
            .catch(() => []);
          const before = await share.removeFromTeam(path, teamId);
          if (!before) return;
          showToast(t('teammate.share.home.closed', { name, team: teamName }), {
            action: {
              label: t('teammate.all.progress.undo'),
              onClick: async () => reopen(before, teamId, await rules),
            },
          });
        },
        () => say(t('teammate.shared.updateFailed')),
      );
    },

    async setAuto({ path }, on) {
      if (!team) return;
      await whileBusy(
        `auto:${path}`,
        async () => {
          if (on && ceilingOff && canLift && teamSwitch.allow) {
            await teamSwitch.allow(team.id);
            say(t('teammate.share.auto.allowed', { team: team.name }));
          }
          await tm.actions.setAccess(path, { kind: 'grant', teamId: team.id, on });
          log.info('[share-home] auto grant changed', { on, liftedTeam: on && ceilingOff });
        },
        (error) => {
          log.warn('[share-home] auto grant failed', { on, code: errCode(error) });
          say(t('teammate.shared.updateFailed'));
        },
      );
    },
  };
}

/**
 * Whether the closing of the folder has taken something from it: all, and then it is off as it was, or only that folder. One that
 * is off and names less, or other folders, was stopped by the person since.
 */
export function lostByClosing(rule: StandingRule, before: StandingRule, folder: string): boolean {
  if (!before.what.folders.includes(folder)) return false;
  const namesLess = rule.what.folders.length < before.what.folders.length;
  return rule.on === (namesLess || JSON.stringify(rule.closedTo) !== JSON.stringify(before.closedTo));
}

/** What the person hears of the folder that they have picked. */
export function addedKey(
  { error, permission, audience }: FolderRule,
  outcome: AddOutcome,
  team: Named | null,
): string {
  if (!team) return 'teammate.shared.added';
  if (outcome === 'not-shared') return 'teammate.share.home.addNotShared';
  const isClosed = error || permission === 'denied' || permission === 'prompt';
  if (isClosed && outcome !== 'already') return 'teammate.share.home.addedCantRead';
  // Its row says who can ask: the people whom they chose before, and not the whole team.
  if (audience !== 'team') return 'teammate.try.suggest.shared';
  return outcome === 'already' ? 'teammate.share.home.alreadyWith' : 'teammate.share.home.addedTo';
}

function refusedKey(code: string | undefined, inBrowser: boolean): string {
  switch (code) {
    case 'BLOCKED_ROOT':
    case 'TOO_BROAD':
      return inBrowser ? 'teammate.thread.share.blockedAny' : 'teammate.again.tooBroad';
    case 'ROOT_NOT_ALLOWED':
      return 'teammate.again.tooBroad';
    case 'CREDENTIAL_FOLDER':
      return 'teammate.again.credential';
    default:
      return 'teammate.shared.addFailed';
  }
}
