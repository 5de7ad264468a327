// The folders that the person shares on this computer, each with its rule. A window never names a path: the person picks
// it, or takes one that is suggested.
import { basename, join, resolve } from 'node:path';
import { errCode } from '#shared/crypto/err-code.ts';
import { isId } from '#shared/teammate/patterns.ts';
import type {
  FolderPatch,
  FolderRefusal,
  FolderRule,
  FolderSuggestion,
} from '#shared/teammate/records/folder-rule.ts';
import { addOutcome } from '#shared/teammate/rules/access.ts';
import { applyRulePatch, withoutSharing } from '#shared/teammate/rules/apply-rule-patch.ts';
import { Hearers } from '../../../platform/hearers.ts';
import type { AgentCore, Part } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { statusOf } from '../own-calls.ts';
import { TimeLeft } from '../search/reading/time-left.ts';
import { announceNames } from './announce-names.ts';
import { checkFolder } from './check-folder.ts';
import { type Identities, identityOf, movedFolders } from './moved-folder.ts';

interface Kept {
  /**
   * Replaced as a whole by `keep`; only `noteReading` changes a rule in place.
   */
  rules: FolderRule[];
  /** The person's teams, as they were last told. */
  teams: string[];
  /** Of folders that are shared, or were. */
  identities?: Identities;
}

/**
 * Looked for directly in the home folder. Those that are missing, refused or already have a rule
 * drop out in `suggestions`.
 */
const SUGGESTED = ['Documents', 'Desktop', 'Pictures', 'Downloads'];

export async function makeFolders(core: AgentCore): Promise<Part<'folders'>> {
  const kept = await core.store<Kept>('folders', { rules: [], teams: [] });
  const timeLeft = new TimeLeft();
  const changed = new Hearers<[folders: readonly FolderRule[]]>();
  const wasMoved = new Hearers<[from: string, to: string, isReplaced: boolean]>();
  const list = (): readonly FolderRule[] => kept.value.rules;
  // Compares the exact text, so a path has to be written as `add` stored it: with a slash at its
  // end it matches no rule.
  const ruleOf = (path: unknown) => list().find((rule) => rule.path === path);

  /** `isFollowed`: all folders have just been looked at. Looked at again at once, one would be missed that is being replaced. */
  async function keep(rules: FolderRule[], { isFollowed = false } = {}): Promise<void> {
    // `list` gives the new rules at once, while the host and the hearers are told only when they
    // are stored.
    kept.value.rules = rules;
    await kept.keep();
    core.tellHost({ type: 'folders', folders: rules });
    changed.tell(rules);
    // Nobody waits for it, and it can't fail: `followMoved` catches its own errors.
    if (!isFollowed) void followMoved();
  }

  /** Those of this moment: who joins a team later hasn't agreed to share there. */
  async function teamsNow(): Promise<string[]> {
    // Without a service or an answer, the teams that were last told are used: a lost connection
    // doesn't look like having none.
    const config = await core.service?.ask('GET /teammate/config', {}).catch(() => null);
    if (config) {
      const teams = config.workspaces.filter(({ kind }) => kind === 'STANDARD');
      kept.value.teams = teams.map(({ workspaceId }) => workspaceId);
    }
    return kept.value.teams;
  }

  async function add(wanted: string, options?: { workspaceIds?: string[] }): Promise<FolderRule> {
    // One spelling for each folder: "/home/a/Papers/" and "/home/a/Papers" would otherwise get two
    // rules.
    const path = resolve(wanted);
    await checkFolder(core, path);
    // After the check, so that a refused folder leaves no identity, and before the rule exists, so
    // that hearers know of its old path first.
    await knowAgain(path);
    // Null means that no teams were named, and the person's own are taken; an empty list means
    // that none is wanted.
    const asked = options?.workspaceIds ? idsIn(options.workspaceIds) : null;
    const teams = asked ?? (await teamsNow());
    // Looked up after the last wait: from here until `keep` sets the list nothing else runs, so no
    // other change gets lost.
    const before = ruleOf(path);
    let rule: FolderRule;
    if (!before) {
      rule = {
        path,
        name: basename(path),
        mode: 'ask',
        audience: 'team',
        workspaceIds: teams,
        indexed: 0,
        total: 0,
        indexing: true,
        lastIndexedAt: null,
        error: null,
      };
      await keep([...list(), rule]);
    } else {
      // One that was kept out starts anew, without its old teams: with "never" for [A], adding [B]
      // gives "ask" for [B]. One that is shared in "auto" for [A] keeps its mode and gets [A, B].
      const isOut = before.mode === 'never';
      const reached = isOut ? [] : (before.workspaceIds ?? teams);
      const workspaceIds = [...new Set([...reached, ...(asked ?? (isOut ? teams : []))])];
      rule = applyRulePatch(before, isOut ? { mode: 'ask', workspaceIds } : { workspaceIds });
      await replace(rule);
    }
    // Without a team in question, a folder that was shared stays as it is.
    const outcomes = (asked?.length ? asked : [null]).map((team) => addOutcome(before, rule, team));
    // With several teams, the first outcome other than "already" speaks for all of them.
    const addResult = outcomes.find((one) => one !== 'already') ?? 'already';
    return addResult === 'not-shared' ? rule : { ...rule, addResult };
  }

  /** It may have been shared before it got another name: what is kept back in it stays so. */
  async function knowAgain(path: string): Promise<void> {
    const here = await identityOf(path);
    if (!here) return;
    const known = kept.value.identities ?? {};
    // The same identity under another path means that the folder was moved. Hearers also learn
    // whether some folder lies at the old path now.
    for (const [before, identity] of Object.entries(known)) {
      if (identity === here && before !== path)
        wasMoved.tell(before, path, (await identityOf(before)) !== null);
    }
    // Only in memory so far: `add` stores it together with the rule.
    kept.value.identities = { ...known, [path]: here };
  }

  const replace = (rule: FolderRule) => keep(list().map((one) => (one.path === rule.path ? rule : one)));

  async function update(path: string, patch: FolderPatch): Promise<FolderRule> {
    const before = ruleOf(path);
    if (!before) throw new AgentError('NOT_SHARED', 404);
    const rule = applyRulePatch(before, cleanPatch(patch));
    await replace(rule);
    return rule;
  }

  const remove = async (path: string) => {
    // A path without a rule is no error. One inside another shared folder stays in the list as
    // "never", or the outer rule would cover it again.
    if (ruleOf(path)) await keep(withoutSharing(list(), path));
  };

  async function follow(): Promise<void> {
    const before = kept.value.identities ?? {};
    const { identities, moved } = await movedFolders(list, before);
    // The order of the keys counts here, too, which at worst costs one more write.
    const isNew = JSON.stringify(identities) !== JSON.stringify(before);
    kept.value.identities = identities;
    if (moved.size > 0) {
      // Told before the new list is, so that hearers know where a folder went when its old path
      // disappears from the rules.
      for (const [from, { to, isReplaced }] of moved) wasMoved.tell(from, to, isReplaced);
      await keep(
        list().flatMap((rule) => {
          // A folder that moved away and was replaced leaves its rule behind as well: the newcomer
          // is treated as the old one was. Otherwise the rule only changes its path and name.
          const { to, isReplaced } = moved.get(rule.path) ?? {};
          if (!to) return [rule];
          const there = { ...rule, path: to, name: basename(to) };
          return isReplaced ? [rule, there] : [there];
        }),
        { isFollowed: true },
      );
    } else if (isNew) await kept.keep();
  }

  // Each run waits for the one before, so two never work on the same identities. The catch belongs
  // to the chain: after one rejected run, `then` would skip all later ones.
  let following: Promise<void> = Promise.resolve();
  const followMoved = () =>
    (following = following
      .then(follow)
      .catch((error) => core.log.warn('[teammate-folders] not followed', { code: errCode(error) })));

  async function suggestions(): Promise<FolderSuggestion[]> {
    const found = await Promise.all(
      SUGGESTED.map(async (name) => {
        const path = join(core.desk.home, name);
        // A rule of any mode counts, so a folder that was set to "never" isn't suggested again.
        const isFree =
          !ruleOf(path) &&
          (await checkFolder(core, path).then(
            () => true,
            () => false,
          ));
        return isFree ? [{ path, name }] : [];
      }),
    );
    return found.flat();
  }

  return {
    list,
    add,
    update,
    remove,
    onChange: (hear) => changed.add(hear),
    onMoved: (hear) => wasMoved.add(hear),
    followMoved,
    noteReading(path, facts) {
      const rule = ruleOf(path);
      if (!rule) return;
      // Has to be worked out before the facts overwrite `rule.indexing`.
      const isDone = rule.indexing && !facts.indexing;
      // The time is set only when a reading ends without an error; otherwise `false` is spread,
      // which adds nothing.
      Object.assign(rule, facts, isDone && !facts.error && { lastIndexedAt: new Date().toISOString() });
      core.tellHost({ type: 'folders', folders: kept.value.rules });
      core.tellHost({ type: 'status', status: statusOf(core) });
      // Progress is told to the host each time, but written only at the end of a reading.
      if (isDone) void kept.keep().catch(() => {});
    },
    reading() {
      const total = sumOf(list().map((rule) => rule.total));
      const done = sumOf(list().map(({ indexed }) => indexed));
      const etaMs = timeLeft.of(done, total);
      // With 4 of 10 files in one folder and 5 of 5 in another, this tells 9 of 15; at 15 of 15 it
      // is null.
      return done < total ? { pass: 'text', total, done, ...(etaMs !== undefined && { etaMs }) } : null;
    },
    start() {
      announceNames(core);
      // Folders may have been moved while the agent wasn't running.
      void followMoved();
    },

    calls: {
      folders: () => [...list()],
      async addFolder(options) {
        const path = await core.desk.pickFolder();
        // Null when nothing was picked. The path comes from the desk, never from what the window
        // sent.
        return path ? add(path, optionsIn(options)) : null;
      },
      updateFolder: update,
      removeFolder: remove,
      suggestFolders: suggestions,
      async shareSuggestedFolder(path, options) {
        // Worked out again at this moment: a path that the window sends counts only if it is among
        // them.
        const isSuggested = (await suggestions()).some((one) => one.path === path);
        if (!isSuggested) throw refused('ROOT_NOT_ALLOWED');
        return add(path, optionsIn(options));
      },
    },
  };
}

const sumOf = (numbers: readonly number[]) => numbers.reduce((sum, number) => sum + number, 0);

function refused(why: FolderRefusal): AgentError {
  return new AgentError(why, 422);
}

function idsIn(value: unknown): string[] {
  return Array.isArray(value) ? [...new Set(value.filter(isId))] : [];
}

function optionsIn(sent: unknown): { workspaceIds?: string[] } {
  // `Object` turns null and undefined into an empty object, so taking it apart can't fail.
  const { workspaceIds } = Object(sent) as { workspaceIds?: unknown };
  return Array.isArray(workspaceIds) ? { workspaceIds: idsIn(workspaceIds) } : {};
}

/** A malformed field would share more than was meant, so it changes nothing. */
function cleanPatch(sent: unknown): FolderPatch {
  const { audience, mode, workspaceIds, connectionIds, autoTeams } = Object(sent) as FolderPatch;
  // For "team" this is null, since a string has no `people`; an empty list of people stays a list.
  const people = Array.isArray(Object(audience).people) ? idsIn(Object(audience).people) : null;
  const isMode = mode === 'never' || mode === 'ask' || mode === 'auto';
  return {
    ...(audience === 'team' ? { audience } : people && { audience: { people } }),
    ...(isMode && { mode }),
    ...(Array.isArray(workspaceIds) && { workspaceIds: idsIn(workspaceIds) }),
    ...(Array.isArray(connectionIds) && { connectionIds: idsIn(connectionIds) }),
    ...(Array.isArray(autoTeams) && { autoTeams: idsIn(autoTeams) }),
  };
}
