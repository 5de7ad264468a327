// What a rule would do, before it is one: tried on the asks of the last months, and on all files that it could be about. Each
// call does a little, so that a card can count while it is read.
import { ruleForPath } from '#shared/teammate/rules/decide.ts';
import type { EngineRule, EngineTick, NewEngineRule } from '#shared/teammate/standing/engine-records.ts';
import { topicsHinted } from '#shared/teammate/standing/file-topics.ts';
import { expandTopics, isTopic, SENT_FAMILIES } from '#shared/teammate/standing/topics.ts';
import { type JudgeFile, judgeBy, type RuledAsk, type RuledFile } from '#shared/teammate/standing/verdict.ts';
import type { AgentCore, FoundFile } from '../agent-core.ts';
import { ruledFile } from './ruled-file.ts';

const WORK_MS = 10;
const PAGE = 500;
const MOST_SAMPLES = 6;
const MOST_OPEN = 20;
/** No user has this id: only what the whole team may have is theirs. */
const ANYBODY = '\0anyone';

interface Preview {
  rule: EngineRule;
  judge: JudgeFile;
  next: number | null;
  tick: EngineTick;
}

export function previews(core: AgentCore) {
  const open = new Map<string, Preview>();

  function begin(rule: EngineRule): Preview {
    const folders = core.folders.list();
    const others = core.rules.book.list().filter(({ effect }) => effect !== 'auto');
    const rules = rule.effect === 'auto' ? [rule, ...others] : [rule];
    const preview: Preview = {
      rule,
      judge: judgeBy({ deviceId: core.device.id, folders, rules }),
      next: 0,
      tick: {
        scanned: 0,
        total: folders.reduce((sum, { total }) => sum + total, 0),
        matched: 0,
        categories: [],
        samples: [],
        done: false,
      },
    };
    if (rule.effect === 'auto') tryOnAsks(preview);
    return preview;
  }

  function tryOnAsks(preview: Preview): void {
    const { tick } = preview;
    // What a firm asks for is always asked about.
    const asks = core.rules.journal.entries().filter(({ ask }) => !ask.connectionId);
    tick.asksLookedAt = asks.length;
    tick.files = 0;
    for (const { ref, file, ask, requesterId: to, at } of asks) {
      if (!isAbout(preview, file, { ...ask, autoSendAllowed: true })) continue;
      tick.matched++;
      count(preview, file, { ref, to, at });
    }
  }

  async function goOn(preview: Preview): Promise<EngineTick> {
    const until = performance.now() + WORK_MS;
    while (preview.next !== null && performance.now() < until) {
      const { rows, next } = await core.search.page(preview.next, PAGE);
      preview.next = next;
      look(preview, rows);
    }
    return preview.tick;
  }

  function look(preview: Preview, rows: readonly FoundFile[]): void {
    const { tick, rule } = preview;
    tick.scanned += rows.length;
    for (const row of rows) {
      const file = ruledFile(core, row);
      if (!isAbout(preview, file, askerFor(core, file, rule))) continue;
      const about = { ref: row.ref, at: Date.parse(row.modifiedAt ?? '') };
      if (rule.effect === 'auto') {
        tick.files!++;
        if (tick.matched === 0) sample(preview, file, about);
      } else {
        tick.matched++;
        count(preview, file, about);
      }
    }
    tick.done = preview.next === null;
    if (tick.done) tick.total = tick.scanned;
  }

  return {
    async next(previewId: string, ruleOf: () => Promise<EngineRule>): Promise<EngineTick> {
      const preview = open.get(previewId) ?? begin(await ruleOf());
      open.set(previewId, preview);
      // Cards are closed without a word.
      if (open.size > MOST_OPEN) open.delete(open.keys().next().value!);
      const tick = await goOn(preview);
      if (tick.done) open.delete(previewId);
      return tick;
    },
    /** Of several rules in one go. `see` is shown every file. */
    async whole(rules: readonly EngineRule[], see?: (file: FoundFile) => void): Promise<EngineTick[]> {
      const all = rules.map(begin);
      for (let from: number | null = 0; from !== null; ) {
        core.ended.throwIfAborted();
        const { rows, next }: Awaited<ReturnType<typeof core.search.page>> = await core.search.page(from, PAGE);
        from = next;
        for (const preview of all) {
          preview.next = next;
          look(preview, rows);
        }
        if (see) rows.forEach(see);
      }
      return all.map(({ tick }) => tick);
    },
  };
}

export type Previews = ReturnType<typeof previews>;

function isAbout({ rule, judge }: Preview, file: RuledFile, ask: RuledAsk): boolean {
  const verdict = judge(file, ask);
  if (verdict.does === 'send') return rule.effect === 'auto' && verdict.by.includes(rule.id);
  return verdict.does === rule.effect;
}

/** Somebody whom the rule is about, if the file's folder lets them ask. */
function askerFor(core: AgentCore, { path }: RuledFile, { scope }: EngineRule): RuledAsk {
  const folder = ruleForPath(core.folders.list(), path);
  const teams = folder?.workspaceIds ?? [];
  const [first = ANYBODY] = folder && folder.audience !== 'team' ? folder.audience.people : [];
  return {
    requesterId: scope.kind === 'people' ? (scope.ids?.[0] ?? ANYBODY) : first,
    workspaceId: (scope.kind === 'team' && teams.find((id) => scope.ids?.includes(id))) || (teams[0] ?? ''),
    scope: 'person',
    self: false,
    connectionId: scope.kind === 'firms' ? (scope.ids?.[0] ?? folder?.connectionIds?.[0] ?? null) : null,
    autoSendAllowed: true,
  };
}

function count(preview: Preview, file: RuledFile, about: { ref: string; to?: string; at: number }): void {
  const { categories } = preview.tick;
  const topic = topicOf(file, preview.rule) ?? 'other';
  const category = categories.find((one) => one.topic === topic);
  if (category) category.count++;
  else categories.push({ topic, count: 1 });
  sample(preview, file, about);
}

function sample(
  { tick, rule }: Preview,
  file: RuledFile,
  { ref, to, at }: { ref: string; to?: string; at: number },
): void {
  if (tick.samples.length >= MOST_SAMPLES || tick.samples.some((one) => one.ref === ref)) return;
  const topic = topicOf(file, rule);
  tick.samples.push({
    ref,
    name: file.name,
    ...(file.kind && { kind: file.kind }),
    ...(topic && { topic }),
    ...(to && { to }),
    ...(at && { at }),
  });
}

/** The one that a rule names, before any other. */
export function topicOf(file: RuledFile, rule?: Pick<NewEngineRule, 'topics'>): string | null {
  const hinted = [...topicsHinted(file)].filter(isTopic);
  const named = expandTopics(rule?.topics ?? []).find((topic) => hinted.includes(topic as never));
  const sure = Object.keys(SENT_FAMILIES).find((topic) => SENT_FAMILIES[topic]?.includes(file.family ?? ''));
  return named ?? sure ?? hinted[0] ?? null;
}
