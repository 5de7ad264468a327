// The texts that tell this computer's own model its tasks. Sessions know a system text by a short name, so that what was read of
// it is found again.
import { createHash } from 'node:crypto';
import { ELEMENT_KINDS } from '#shared/page/making/element-kinds.ts';
import { createPromptLoader, type PromptLoader } from '../../page-writing/prompts/prompt-loader.ts';
import type { PromptVars } from '../../page-writing/prompts/template-syntax.ts';

const KINDS = ELEMENT_KINDS.map(({ kind }) => kind).join(', ');

export class DevicePrompts {
  readonly #loader: PromptLoader;
  readonly #systems = new Map<string, string>();

  constructor(promptsRoot: string, logger: { warn(line: string): void }) {
    this.#loader = createPromptLoader({ promptsRoot, logger });
  }

  /** In the form for this computer, where a template has one. */
  build(name: string, vars: PromptVars = {}): string {
    const before = process.env.AI_PROMPT_SET;
    process.env.AI_PROMPT_SET = 'device';
    try {
      return this.#loader.buildPrompt(name, { elementKinds: KINDS, ...vars });
    } finally {
      if (before === undefined) delete process.env.AI_PROMPT_SET;
      else process.env.AI_PROMPT_SET = before;
    }
  }

  variantOf(system: string): string {
    const variant = createHash('sha256').update(system).digest('hex').slice(0, 16);
    this.#systems.set(variant, system);
    return variant;
  }

  system(variant: string): string {
    const system = this.#systems.get(variant);
    if (system === undefined) throw new Error('unknown prefix variant');
    return system;
  }
}
