// What the person's standing rules say of the files that others ask for. Whatever goes without a press has gone through here,
// and goes on only as long as its rule still says so.
import { basename, dirname, sep } from 'node:path';
import { errCode } from '#shared/crypto/err-code.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { ruleForPath } from '#shared/teammate/rules/decide.ts';
import { admitsTeam, othersCanAsk } from '#shared/teammate/rules/rule-tests.ts';
import type { EngineRule } from '#shared/teammate/standing/engine-records.ts';
import { FOLDER_SWITCH, type JudgeFile, judgeBy } from '#shared/teammate/standing/verdict.ts';
import type { AgentCore, Part, StandingOrder } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { persistently } from '../persistently.ts';
import { followAsks, makeAskJournal } from './ask-journal.ts';
import { followed } from './between-computers.ts';
import { otherComputers } from './other-computers.ts';
import { makeRuleBook } from './rule-book.ts';
import { makeSentToday } from './sent-today.ts';

interface Watched {
  order: StandingOrder;
  stop: AbortController;
}

export async function makeRules(core: AgentCore): Promise<Part<'rules'>> {
  const { service, ended, log } = core;
  const [book, journal, sentToday] = await Promise.all([
    makeRuleBook(core),
    makeAskJournal(core),
    makeSentToday(core),
  ]);
  const others = await otherComputers(core, book);
  const watched = new Set<Watched>();
  let prepared: JudgeFile | null = null;

  const judge: JudgeFile = (file, ask) => {
    prepared ??= judgeBy({ deviceId: core.device.id, folders: core.folders.list(), rules: book.list() });
    return prepared(file, ask);
  };

  function goesOn({ rule, ask, files }: StandingOrder): boolean {
    return files.every((file) => {
      const verdict = judge(file, ask);
      return verdict.does === 'send' && verdict.by.includes(rule);
    });
  }

  function lookAgain(): void {
    prepared = null;
    for (const { order, stop } of watched) if (!goesOn(order)) stop.abort(new AgentError('RULE_STOPPED', 410));
  }

  function endWithFolders(folders: readonly FolderRule[]): void {
    for (const rule of book.list()) {
      // A folder of another computer is that one's matter.
      const isHere = !rule.grant || rule.grant.deviceId === core.device.id;
      const change = isHere && withoutClosed(rule, folders);
      if (!change) continue;
      book
        .change(rule.id, change)
        .then((now) => (now && !now.enabled ? others.tellState(now) : undefined))
        .catch((error) => log.warn('[rules] not told that a rule is off', { code: errCode(error) }));
    }
  }

  /** What is kept back in a folder stays so wherever that goes, and so does what has taken its place. */
  function keepBackThere(from: string, to: string, isReplaced: boolean): void {
    const held = book.list().filter(({ effect }) => effect !== 'auto');
    for (const { id, folders } of held) {
      for (const path of folders) {
        const isInside = path.startsWith(from + sep);
        if (path !== from && !isInside) continue;
        // What lay in it may have gone with it, or elsewhere: it can still be followed from its old place.
        const way = { from: path, to: to + path.slice(from.length), isReplaced: isReplaced || isInside };
        book
          .change(id, followed(book.find(id)!, way, core.desk.home))
          .catch((error) => log.warn('[rules] a folder was not followed', { code: errCode(error) }));
      }
    }
  }

  return {
    book,
    journal,
    others,
    judge,
    locks(file, ask) {
      const around = dirname(file.path);
      // As if its folder could be asked by them.
      const open: FolderRule = {
        path: around,
        name: basename(around),
        mode: 'ask',
        audience: 'team',
        workspaceIds: ask.workspaceId ? [ask.workspaceId] : [],
        connectionIds: ask.connectionId ? [ask.connectionId] : [],
        indexed: 0,
        total: 0,
        indexing: false,
        lastIndexedAt: null,
        error: null,
      };
      const judged = judgeBy({ deviceId: core.device.id, folders: [open], rules: book.list() })(file, ask);
      return judged.does === 'lock' || judged.does === 'skip';
    },
    take: (by, files) =>
      sentToday.take(
        by.flatMap((id) => (id === FOLDER_SWITCH ? { id } : (book.find(id) ?? []))),
        files,
      ),
    async watch(order) {
      const look = () => service!.ask('GET /teammate/config', {});
      const { workspaces } = await persistently(look, ended);
      const team = workspaces.find(({ workspaceId }) => workspaceId === order.ask.workspaceId);
      const now = { ...order, ask: { ...order.ask, autoSendAllowed: team?.autoSendAllowed === true } };
      const one: Watched = { order: now, stop: new AbortController() };
      watched.add(one);
      if (!goesOn(now)) one.stop.abort(new AgentError('RULE_STOPPED', 410));
      return { signal: one.stop.signal, end: () => void watched.delete(one) };
    },
    start() {
      book.onChange(lookAgain);
      core.folders.onChange(lookAgain);
      core.folders.onChange(endWithFolders);
      core.folders.onMoved(keepBackThere);
      followAsks(core, journal);
      others.start();
      endWithFolders(core.folders.list());
    },
  };
}

/**
 * What may go without asking ends with the sharing of its folder: one that is shared again begins with "ask me first". Of several
 * folders that a rule names, as "everything" does, the others stay. Null when the rule stays as it is.
 */
export function withoutClosed(
  rule: Pick<EngineRule, 'enabled' | 'effect' | 'folders' | 'scope' | 'closedTo'>,
  folders: readonly FolderRule[],
): Partial<EngineRule> | null {
  const { enabled, effect, folders: named, scope, closedTo = {} } = rule;
  if (!enabled || effect !== 'auto') return null;
  const lost: string[] = [];
  const narrower: Record<string, string[]> = {};
  for (const path of named) {
    const folder = ruleForPath(folders, path);
    if (!folder || !isOpenTo(scope, folder)) {
      lost.push(path);
      continue;
    }
    const before = closedTo[path] ?? [];
    const teams = scope.kind === 'team' ? (scope.ids ?? []) : [];
    const more = teams.filter((id) => !before.includes(id) && !admitsTeam(folder, id));
    if (more.length > 0) narrower[path] = [...before, ...more];
  }
  const closed = [...lost, ...Object.keys(narrower)];
  if (closed.length === 0) return null;
  if (lost.length === named.length) return { enabled: false };
  return {
    closed,
    ...(lost.length > 0 && { folders: named.filter((path) => !lost.includes(path)) }),
    ...(closed.length > lost.length && { closedTo: { ...closedTo, ...narrower } }),
  };
}

/** The rule with the folders that were closed last to the team, as far as they are open again. Other teams that asked first still do. */
export function withReopened(rule: EngineRule, folders: readonly FolderRule[], teamId: string): EngineRule {
  const { closed = [], closedTo = {}, ...others } = rule;
  const stays = Object.entries(closedTo)
    .map(([path, teams]) => [path, teams.filter((id) => id !== teamId || !closed.includes(path))] as const)
    .filter(([, teams]) => teams.length > 0);
  const whole = {
    ...others,
    folders: [...new Set([...rule.folders, ...closed])],
    ...(stays.length > 0 && { closedTo: Object.fromEntries(stays) }),
  };
  return { ...whole, ...withoutClosed(whole, folders) };
}

/** Somebody whom a rule is for may ask for files of the folder. */
function isOpenTo({ kind, ids = [] }: EngineRule['scope'], folder: FolderRule): boolean {
  if (kind === 'team' && ids.length > 0) return ids.some((id) => admitsTeam(folder, id));
  const { audience } = folder;
  return othersCanAsk(folder) && (audience === 'team' || ids.some((id) => audience.people.includes(id)));
}
