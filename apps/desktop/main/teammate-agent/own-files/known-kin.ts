// Whom a word such as "my dad" means. It is learned from the papers that the person opens for it, and kept on this computer.
import type { MineAnswers } from '#shared/shell/mine-verbs.ts';
import type { WhoseKnown } from '#shared/teammate/records/mine.ts';
import type { AgentCore } from '../agent-core.ts';

export interface KnownKin {
  /** The same text with their name in it, as their papers have it. */
  withName(text: string): Promise<{ text: string; whose?: WhoseKnown }>;
  /** Null for a text that speaks of nobody, or of several. */
  learn(text: string, name: string): Promise<WhoseKnown | null>;
  forget(role: string): Promise<void>;
  forgetAll(): Promise<void>;
}

const NAME_CHARS = 80;

export async function openKnownKin(core: AgentCore): Promise<KnownKin> {
  const kept = await core.store<{ names: Record<string, string> }>('known-kin', { names: {} });
  return {
    async withName(text) {
      const { names } = kept.value;
      // Most people have never taught it anything.
      const said = Object.keys(names).length > 0 ? await core.search.own.kinSaid(text) : null;
      if (!said || !Object.hasOwn(names, said.role)) return { text };
      const name = names[said.role]!;
      return { text: `${said.before}${name}${said.after}`, whose: { role: said.role, name } };
    },
    async learn(text, typed) {
      const name = typed.trim().slice(0, NAME_CHARS);
      const role = await core.search.own.roleFor(text, name, core.person.displayName);
      if (!role) return null;
      kept.value.names = { ...kept.value.names, [role]: name };
      await kept.keep();
      return { role, name };
    },
    async forget(role) {
      const { [role]: _, ...names } = kept.value.names;
      kept.value.names = names;
      await kept.keep();
    },
    async forgetAll() {
      kept.value.names = {};
      await kept.keep();
    },
  };
}

export function kinVerbs({ ownFiles: { kin } }: AgentCore): MineAnswers<'whose' | 'whoseForget'> {
  return {
    whose: (text, name) => kin.learn(String(text), String(name)),
    whoseForget: (role) => kin.forget(String(role)),
  };
}
