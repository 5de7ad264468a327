// Rules that the person could have, judged by what they do themselves: the same kind of paper sent to somebody by hand again and
// again, asks that a rule has held and that they sent all the same. An answer is kept, so that nobody is asked twice.
import { createHash } from 'node:crypto';
import { ruleForPath } from '#shared/teammate/rules/decide.ts';
import type {
  EngineRule,
  EngineSuggestion,
  NewEngineRule,
  SuggestionAnswer,
} from '#shared/teammate/standing/engine-records.ts';
import { foldSent } from '#shared/teammate/standing/folded-sends.ts';
import { TOPIC_KIND } from '#shared/teammate/standing/topics.ts';
import type { AgentCore } from '../agent-core.ts';
import type { JournalEntry } from './ask-journal.ts';
import type { Previews } from './preview.ts';

const OFTEN = 3;
const DAY_MS = 24 * 3600_000;
const LOOKED_BACK_MS = 30 * DAY_MS;
const QUIET_MS = 30 * DAY_MS;
const COUNTED_FOR_MS = 10 * 60_000;
const STARTER = 'starter';

interface Answered {
  /** The time until which it isn't shown; null for good. */
  quiet: Record<string, number | null>;
  /** Rules that were turned off because they had sent what they shouldn't have. */
  tightened: { ruleId: string; at: number; files: number }[];
}

export interface Suggestions {
  list(): Promise<EngineSuggestion[]>;
  answer(id: unknown, answer: SuggestionAnswer): Promise<void>;
  noteWrong(ruleId: string): Promise<void>;
}

export interface SuggestionsOptions {
  previews: Previews;
  add(rules: NewEngineRule[]): Promise<unknown>;
  /** With the teams that a rule for the team is about. */
  placed(rule: EngineRule): Promise<EngineRule>;
}

export async function makeSuggestions(
  core: AgentCore,
  { previews, add, placed }: SuggestionsOptions,
): Promise<Suggestions> {
  const kept = await core.store<Answered>('rule-suggestions', { quiet: {}, tightened: [] });
  const { book, journal } = core.rules;
  let starter: { at: number; found: EngineSuggestion } | null = null;

  async function list(): Promise<EngineSuggestion[]> {
    const now = Date.now();
    const isOpen = ({ id }: EngineSuggestion) => {
      const until = kept.value.quiet[id];
      return until === undefined || (until !== null && until < now);
    };
    const found = [...loosened(), ...repeated(now), ...tightened()];
    // Offered once, while no rule was made here.
    const begins =
      book.list().every(({ isFromElsewhere }) => isFromElsewhere) && kept.value.quiet[STARTER] === undefined;
    return [...(begins ? [await firstRules(now)] : []), ...found].filter(isOpen);
  }

  /** What was sent by hand to one person, of one kind and folder. */
  function repeated(now: number): EngineSuggestion[] {
    const sent = journal
      .entries()
      .filter(
        ({ byHand, ask }) => byHand && now - byHand.at < LOOKED_BACK_MS && !ask.self && !ask.connectionId,
      );
    const groups = Map.groupBy(sent, ({ byHand, requesterId }) => {
      const folder = ruleForPath(core.folders.list(), byHand!.path);
      const topic = TOPIC_OF.get(byHand!.family ?? '');
      return folder && topic ? JSON.stringify([requesterId, folder.path, topic]) : '';
    });
    return [...groups].flatMap(([key, all]) => {
      const asks = key ? timesSent(all) : [];
      if (asks.length < OFTEN) return [];
      const [person, folder, topic] = JSON.parse(key) as [string, string, string];
      const rule = newRule({ topics: [topic], folders: [folder], people: [person] });
      const [{ file, ask }] = asks as [JournalEntry];
      const verdict = core.rules.judge({ ...file, confidence: 1 }, { ...ask, autoSendAllowed: true });
      // Something sends it already, or nothing ever would.
      if (verdict.does !== 'offer' || file.isPrivate !== false) return [];
      return {
        id: idOf('make-rule', key),
        kind: 'make-rule',
        at: asks[0]!.byHand!.at,
        rules: [rule],
        evidence: { personId: person, times: asks.length, folder },
      };
    });
  }

  /**
   * A rule keeps asks of somebody to whom the person sends them all the same. One that is about others, too, still keeps theirs: it is
   * left alone.
   */
  function loosened(): EngineSuggestion[] {
    const sent = journal.entries().filter(({ came, byHand }) => came === 'held' && byHand);
    const groups = Map.groupBy(sent, ({ ruleId, requesterId }) => `${ruleId} ${requesterId}`);
    return [...groups].flatMap(([key, all]) => {
      const asks = timesSent(all);
      const rule = book.find(asks[0]!.ruleId);
      const isForThem = rule?.scope.kind === 'people' && rule.scope.ids?.length === 1;
      // What never goes isn't let go by a suggestion.
      if (!rule?.enabled || !isForThem || rule.effect === 'lock' || asks.length < OFTEN) return [];
      return {
        id: idOf('loosen', key),
        kind: 'loosen',
        at: asks[0]!.byHand!.at,
        rules: [rule],
        evidence: { personId: asks[0]!.requesterId, times: asks.length },
      };
    });
  }

  function tightened(): EngineSuggestion[] {
    return kept.value.tightened.flatMap(({ ruleId, at, files }) => {
      const rule = book.find(ruleId);
      if (!rule || rule.enabled) return [];
      const folder = rule.folders[0] ?? rule.grant?.folder;
      const evidence = { files, ...(folder && { folder }) };
      return { id: idOf('tighten', ruleId), kind: 'tighten', at, rules: [rule], evidence, applied: true };
    });
  }

  async function firstRules(now: number): Promise<EngineSuggestion> {
    if (starter && now - starter.at < COUNTED_FOR_MS) return starter.found;
    const lines = FIRST_RULES.map(newRule);
    const kinds = { id: 0, pay: 0, medical: 0 };
    const ticks = await previews.whole(
      await Promise.all(lines.map(asRule).map(placed)),
      ({ sensitive = [] }) => {
        if (sensitive.includes('id-number') || sensitive.includes('ssn')) kinds.id++;
        if (sensitive.includes('salary')) kinds.pay++;
        if (sensitive.includes('medical')) kinds.medical++;
      },
    );
    const found: EngineSuggestion = {
      id: STARTER,
      kind: 'starter',
      at: now,
      rules: lines.map((line, at) => {
        const { matched, files } = ticks[at]!;
        // Of firms the person is always asked.
        return { ...line, count: line.scope.kind === 'firms' ? 0 : (files ?? matched) };
      }),
      evidence: { files: ticks[0]!.scanned, kinds },
    };
    // Before any file was read, there is nothing to tell.
    if (ticks[0]!.scanned > 0) starter = { at: now, found };
    return found;
  }

  async function quieten(id: string, until: number | null): Promise<void> {
    kept.value.quiet[id] = until;
    await kept.keep();
  }

  return {
    list,
    async answer(id, answer) {
      const found = (await list()).find((one) => one.id === id);
      // Its rules are there by now: it isn't listed any more, and mustn't come back once they are gone.
      if (!found && id === STARTER) return quieten(STARTER, null);
      if (!found) return;
      if (answer === 'not-now') return quieten(found.id, Date.now() + QUIET_MS);
      const [rule] = found.rules as [EngineRule];
      if (found.kind === 'tighten') {
        kept.value.tightened = kept.value.tightened.filter(({ ruleId }) => ruleId !== rule.id);
        await kept.keep();
        if (answer !== 'undo') return;
        const on = await book.change(rule.id, { enabled: true });
        // The computer that has made it shows it, too.
        if (on) void core.rules.others.tellState(on).catch(() => {});
        return;
      }
      if (answer === 'yes' && found.kind === 'loosen') await book.change(rule.id, { enabled: false });
      else if (answer === 'yes') {
        const source = found.kind === 'starter' ? 'starter' : 'suggested';
        const rules = found.rules.filter(({ scope, topics }) => scope.kind !== 'firms' || topics.length > 0);
        await add(rules.map(({ count: _, ...line }) => ({ ...line, source })));
      }
      await quieten(found.id, null);
    },
    async noteWrong(ruleId) {
      const others = kept.value.tightened.filter((one) => one.ruleId !== ruleId);
      const files = (kept.value.tightened.find((one) => one.ruleId === ruleId)?.files ?? 0) + 1;
      kept.value.tightened = [{ ruleId, at: Date.now(), files }, ...others];
      await kept.keep();
    },
  };
}

/** The latest first, and each file once that went to one person several times at a stretch. */
function timesSent(asks: readonly JournalEntry[]): JournalEntry[] {
  const sent = asks.map((entry) => {
    const { at, path } = entry.byHand!;
    return { at, file: path, personId: entry.requesterId, entry };
  });
  return foldSent(sent).map(({ entry }) => entry);
}

/** By the kind of paper. */
const TOPIC_OF = new Map([...TOPIC_KIND].map(([topic, family]) => [family, topic]));

type Named = Partial<Pick<NewEngineRule, 'effect' | 'words' | 'topics' | 'folders' | 'people' | 'scope'>>;

const FIRST_RULES: Named[] = [
  {
    words: 'Your team can get invoices and contracts without asking',
    topics: ['invoices', 'contracts'],
    scope: { kind: 'team' },
  },
  {
    effect: 'hold',
    words: 'Hold anything personal, medical, salary or ID',
    topics: ['personal', 'health', 'salary-hr', 'id-docs', 'family-photos'],
    scope: { kind: 'anyone' },
  },
  { effect: 'hold', words: 'Client firms always ask you', scope: { kind: 'firms', ids: [] } },
];

function newRule({ people = [], effect = 'auto', ...named }: Named): NewEngineRule {
  return {
    effect,
    words: '',
    topics: [],
    families: [],
    folders: [],
    fileTypes: [],
    keywords: [],
    people,
    scope: { kind: 'people', ids: people },
    source: 'suggested',
    ...(effect === 'auto' && { dailyCap: 20 }),
    ...named,
  };
}

/** To be tried out. */
export function asRule(rule: NewEngineRule): EngineRule {
  return { ...rule, id: 'tried', enabled: true, createdAt: 0 };
}

function idOf(kind: string, key: string): string {
  return `${kind}-${createHash('sha256').update(key).digest('hex').slice(0, 16)}`;
}
