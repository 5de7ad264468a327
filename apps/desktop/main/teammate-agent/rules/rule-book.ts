// The person's standing rules on this computer. Every change is on disk before it is answered; one that ends a rule holds even
// when the disk fails.
import type { EngineRule } from '#shared/teammate/standing/engine-records.ts';
import { Hearers } from '../../../platform/hearers.ts';
import type { Off } from '../../../platform/host.ts';
import type { AgentCore } from '../agent-core.ts';

interface Book {
  /** The newest first. */
  rules: EngineRule[];
  /** Those that were taken away last, each with its place. They can be put back. */
  removed: { rule: EngineRule; at: number }[];
}

export interface RuleBook {
  list(): readonly EngineRule[];
  find(id: unknown): EngineRule | undefined;
  /** Before all others. */
  add(rules: readonly EngineRule[]): Promise<void>;
  /** Null when there is no such rule. */
  change(id: unknown, more: Partial<EngineRule>): Promise<EngineRule | null>;
  /** In the place of the one with its id. */
  replace(rule: EngineRule): Promise<void>;
  remove(id: unknown): Promise<void>;
  /** The rule with that id that was taken away, and can be put back. */
  removed(id: string): EngineRule | undefined;
  restore(id: unknown): Promise<void>;
  onChange(hear: () => void): Off;
}

const MOST_REMOVED = 50;

export async function makeRuleBook(core: AgentCore): Promise<RuleBook> {
  const kept = await core.store<Book>('rules', { rules: [], removed: [] });
  const changed = new Hearers<[]>();
  const list = () => kept.value.rules;
  const find = (id: unknown) => list().find((rule) => rule.id === id);

  /** As the disk has it. */
  let stored = kept.value;

  async function put(next: Book): Promise<void> {
    kept.value = next;
    changed.tell();
    try {
      await kept.keep();
      stored = next;
    } catch (error) {
      // A later change was made upon this one: it is written, or taken back, with both.
      if (kept.value !== next) throw error;
      const isStopped = (rule: EngineRule) => rule.effect === 'auto' && !find(rule.id)?.enabled;
      kept.value = {
        ...stored,
        rules: stored.rules.map((rule) => (isStopped(rule) ? { ...rule, enabled: false } : rule)),
      };
      changed.tell();
      throw error;
    }
  }

  const replace = (rule: EngineRule) =>
    put({ ...kept.value, rules: list().map((one) => (one.id === rule.id ? rule : one)) });

  return {
    list,
    find,
    add(rules) {
      const isBack = ({ id }: EngineRule) => rules.some((rule) => rule.id === id);
      const removed = kept.value.removed.filter(({ rule }) => !isBack(rule));
      return put({ rules: [...rules, ...list()], removed });
    },
    async change(id, more) {
      const rule = find(id);
      if (!rule) return null;
      const next = { ...rule, ...more };
      await replace(next);
      return next;
    },
    replace,
    async remove(id) {
      const at = list().findIndex((rule) => rule.id === id);
      if (at < 0) return;
      const removed = [{ rule: list()[at]!, at }, ...kept.value.removed].slice(0, MOST_REMOVED);
      await put({ rules: list().toSpliced(at, 1), removed });
    },
    removed: (id) => kept.value.removed.find(({ rule }) => rule.id === id)?.rule,
    async restore(id) {
      const found = kept.value.removed.find(({ rule }) => rule.id === id);
      if (!found) return;
      await put({
        rules: list().toSpliced(found.at, 0, found.rule),
        removed: kept.value.removed.filter((one) => one !== found),
      });
    },
    onChange: (hear) => changed.add(hear),
  };
}

/** Says the same of the same files. */
export function isSameRule(a: EngineRule, b: EngineRule): boolean {
  const said = ({ effect, scope, topics, folders, fileTypes, keywords, grant }: EngineRule): string =>
    JSON.stringify([
      effect,
      scope.kind,
      [scope.ids, topics, folders, fileTypes, keywords].map((list) => [...(list ?? [])].sort()),
      grant ?? null,
    ]);
  return said(a) === said(b);
}
