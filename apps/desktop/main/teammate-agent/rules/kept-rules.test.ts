import { expect, test } from 'vitest';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { EngineRule } from '#shared/teammate/standing/engine-records.ts';
import { judgeBy, type RuledAsk, type RuledFile } from '#shared/teammate/standing/verdict.ts';
import type { AgentCore } from '../agent-core.ts';
import { makeRuleBook } from './rule-book.ts';
import { makeSentToday } from './sent-today.ts';
import { withoutClosed, withReopened } from './standing-rules.ts';
import { makeSuggestions, type SuggestionsOptions } from './suggest.ts';

/** A disk that can be full. */
function desk() {
  const disk = { text: '{}', isFull: false };
  const core = {
    async store(_name: string, first: object) {
      const kept = {
        value: disk.text === '{}' ? first : JSON.parse(disk.text),
        async keep() {
          if (disk.isFull) throw Object.assign(new Error('no room'), { code: 'ENOSPC' });
          disk.text = JSON.stringify(kept.value);
        },
      };
      return kept;
    },
  } as unknown as AgentCore;
  return { core, disk };
}

const rule = (id: string, effect: EngineRule['effect'] = 'auto') =>
  ({ id, effect, enabled: true, createdAt: 0 }) as EngineRule;
const on = (rules: readonly EngineRule[]) => rules.filter(({ enabled }) => enabled).map(({ id }) => id);

test('two asks at one moment don’t share the last file of the day, and no other day gives it back', async () => {
  const { core } = desk();
  let now = new Date(2026, 4, 3, 23, 59);
  const sent = await makeSentToday(core, () => now);
  const rules = [
    { id: 'small', dailyCap: 1 },
    { id: 'large', dailyCap: 3 },
  ];
  expect(await Promise.all([sent.take(rules, 1), sent.take(rules, 1)])).toEqual(['small', 'large']);
  // A set goes whole, or not at all.
  expect([await sent.take(rules, 3), await sent.take(rules, 2), await sent.take(rules, 1)]).toEqual([
    null,
    'large',
    null,
  ]);
  now = new Date(2026, 4, 4, 0, 1);
  expect(await sent.take(rules, 1)).toBe('small');
  now = new Date(2026, 4, 3, 12, 0);
  expect(await sent.take(rules, 1)).toBeNull();
});

test('on a full disk a stop holds all the same, and nothing new is in force', async () => {
  const { core, disk } = desk();
  const book = await makeRuleBook(core);
  await book.add([rule('a'), rule('b'), rule('held', 'hold')]);
  disk.isFull = true;
  await expect(book.add([rule('c')])).rejects.toThrow();
  await expect(book.change('a', { enabled: false })).rejects.toThrow();
  await expect(book.remove('b')).rejects.toThrow();
  await expect(book.change('held', { enabled: false })).rejects.toThrow();
  expect(on(book.list())).toEqual(['held']);
});

test('a change that can’t be written takes none with it that was made meanwhile', async () => {
  const { core, disk } = desk();
  const book = await makeRuleBook(core);
  disk.isFull = true;
  const first = book.add([rule('a')]);
  disk.isFull = false;
  const second = book.add([rule('b')]);
  await expect(first).rejects.toThrow();
  await second;
  expect(on(book.list())).toContain('b');
  expect(on(book.list())).toEqual(on((await makeRuleBook(core)).list()));
  // Neither of two that both fail is in force.
  disk.isFull = true;
  await Promise.allSettled([book.add([rule('c')]), book.add([rule('d')])]);
  expect(on(book.list())).toEqual(on((await makeRuleBook(core)).list()));
});

test('a rule that was taken away comes back to its place', async () => {
  const { core } = desk();
  const book = await makeRuleBook(core);
  await book.add([rule('a'), rule('b'), rule('c')]);
  await book.remove('b');
  expect(on((await makeRuleBook(core)).list())).toEqual(['a', 'c']);
  await book.restore('b');
  expect(on(book.list())).toEqual(['a', 'b', 'c']);
});

test('a folder that is closed leaves the rules that name it, also those that name others, too', () => {
  const shared = (path: string, mode: FolderRule['mode'] = 'ask') =>
    ({ path, mode, audience: 'team', workspaceIds: ['t1'] }) as FolderRule;
  const all: EngineRule = {
    ...rule('a'),
    folders: ['/Taxes', '/Leases'],
    scope: { kind: 'team', ids: ['t1'] },
  };
  expect(withoutClosed(all, [shared('/Taxes'), shared('/Leases')])).toBeNull();
  expect(withoutClosed(all, [shared('/Taxes', 'never'), shared('/Leases')])).toEqual({
    folders: ['/Leases'],
    closed: ['/Taxes'],
  });
  const others = { ...shared('/Taxes'), workspaceIds: ['t2'] };
  expect(withoutClosed(all, [others, shared('/Leases')])).toEqual({
    folders: ['/Leases'],
    closed: ['/Taxes'],
  });
  expect(withoutClosed(all, [])).toEqual({ enabled: false });
  expect(withoutClosed({ ...all, effect: 'hold' }, [])).toBeNull();
  expect(withoutClosed({ ...all, folders: [] }, [])).toBeNull();

  // Taken back, the folder is in the rule again; one that is still closed isn't.
  const less: EngineRule = { ...all, folders: ['/Leases'], closed: ['/Taxes'] };
  expect(withReopened(less, [shared('/Taxes'), shared('/Leases')], 't1')).toEqual({
    ...all,
    folders: ['/Leases', '/Taxes'],
  });
  expect(withReopened(less, [shared('/Taxes', 'never'), shared('/Leases')], 't1')).toEqual(less);
});

test('a folder that is closed to one of a rule’s teams, and shared with it again, asks before anything goes there', () => {
  const open = (workspaceIds: string[]) =>
    ['/Taxes', '/Leases'].map(
      (path) =>
        ({
          path,
          name: path.slice(1),
          mode: 'ask',
          audience: 'team',
          workspaceIds: path === '/Taxes' ? workspaceIds : ['t1', 't2'],
        }) as FolderRule,
    );
  const both = {
    ...rule('a'),
    topics: [],
    families: [],
    fileTypes: [],
    keywords: [],
    people: [],
    folders: ['/Taxes', '/Leases'],
    scope: { kind: 'team', ids: ['t1', 't2'] },
  } as unknown as EngineRule;
  const goes = (one: EngineRule, folder: string, workspaceId: string) =>
    judgeBy({ deviceId: 'mac', folders: open(['t1', 't2']), rules: [one] })(
      {
        path: `${folder}/Plan.txt`,
        name: 'Plan.txt',
        isPrivate: false,
        cameFromOthers: false,
        confidence: 1,
      } as RuledFile,
      { scope: 'team', requesterId: 'ben', workspaceId, self: false, autoSendAllowed: true } as RuledAsk,
    ).does;
  expect([goes(both, '/Taxes', 't1'), goes(both, '/Taxes', 't2')]).toEqual(['send', 'send']);

  const less = { ...both, ...withoutClosed(both, open(['t2'])) };
  expect(less).toMatchObject({ folders: both.folders, closed: ['/Taxes'], closedTo: { '/Taxes': ['t1'] } });
  // Nothing is closed anew.
  expect(withoutClosed(less, open(['t2']))).toBeNull();
  expect(withoutClosed(less, open(['t1', 't2']))).toBeNull();
  expect([goes(less, '/Taxes', 't1'), goes(less, '/Taxes', 't2'), goes(less, '/Leases', 't1')]).toEqual([
    'offer',
    'send',
    'send',
  ]);
  expect(withReopened(less, open(['t1', 't2']), 't1')).toEqual(both);
  expect(withReopened(less, open(['t2']), 't1')).toEqual(less);

  // Shared with it again and then closed to the other team: what takes that back leaves the first one asking.
  const least = { ...less, ...withoutClosed(less, open(['t1'])) };
  expect(least.closedTo).toEqual({ '/Taxes': ['t1', 't2'] });
  const back = withReopened(least, open(['t1', 't2']), 't2');
  expect([goes(back, '/Taxes', 't1'), goes(back, '/Taxes', 't2')]).toEqual(['offer', 'send']);
});

test('a rule that keeps files from everybody isn’t given up for what was sent to one of them', async () => {
  const { core } = desk();
  const book = await makeRuleBook(core);
  const keeps = (id: string, scope: EngineRule['scope']) => ({ ...rule(id, 'hold'), scope });
  await book.add([
    keeps('all', { kind: 'anyone' }),
    keeps('both', { kind: 'people', ids: ['ben', 'anna'] }),
    keeps('ben', { kind: 'people', ids: ['ben'] }),
  ]);
  const entries = book.list().flatMap(({ id: ruleId }) =>
    [1, 2, 3].map((at) => ({
      came: 'held',
      ruleId,
      requesterId: 'ben',
      ask: {},
      byHand: { at, path: `/${at}.pdf` },
    })),
  );
  const rules = { book, journal: { entries: () => entries } };
  const suggestions = await makeSuggestions(
    { ...desk().core, rules, folders: { list: () => [] } } as unknown as AgentCore,
    {} as SuggestionsOptions,
  );
  const [found, ...others] = await suggestions.list();
  expect([found?.kind, found?.rules.length, others.length]).toEqual(['loosen', 1, 0]);
  await suggestions.answer(found!.id, 'yes');
  expect(on(book.list())).toEqual(['all', 'both']);
});

test('the first rules are offered once, also when they were taken and are gone again', async () => {
  const { core } = desk();
  const book = await makeRuleBook(core);
  const rules = { book, journal: { entries: () => [] } };
  const previews = {
    whole: async (lines: unknown[]) => lines.map(() => ({ matched: 0, files: 0, scanned: 9 })),
  };
  const suggestions = await makeSuggestions(
    { ...core, rules, folders: { list: () => [] } } as unknown as AgentCore,
    { previews, placed: async (one: EngineRule) => one } as unknown as SuggestionsOptions,
  );
  const { id } = (await suggestions.list())[0]!;
  await book.add([rule('taken')]);
  await suggestions.answer(id, 'undo');
  await book.remove('taken');
  expect(await suggestions.list()).toEqual([]);
});
