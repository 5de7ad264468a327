// Between whom a step of a session has passed.

export interface Channel {
  kind: 'client' | 'ai' | 'tool' | 'local';
  label: string;
}

/**
 * Names in these sets must be in lower case, since `stepChannel` lowers a type before it looks for
 * it.
 */
export const DECOMP_AI_STEPS: ReadonlySet<string> = new Set(['plan', 'decompose', 'page-plan']);
export const GRADING_AI_STEPS: ReadonlySet<string> = new Set(['grade', 'grading-seat', 'grading-reply']);
export const IMAGE_VENDOR_STEPS: ReadonlySet<string> = new Set(['image-request', 'image-reply']);

/** The first rule that fits a kind, in lower case, holds. */
const RULES: readonly [(kind: string) => boolean, Channel][] = [
  [(kind) => kind === 'generate', { kind: 'client', label: 'client → server' }],
  [(kind) => DECOMP_AI_STEPS.has(kind), { kind: 'ai', label: 'server ↔ AI' }],
  [(kind) => GRADING_AI_STEPS.has(kind), { kind: 'ai', label: 'server ↔ AI (grading)' }],
  [(kind) => IMAGE_VENDOR_STEPS.has(kind), { kind: 'ai', label: 'server ↔ AI (image)' }],
  [(kind) => kind === 'final-request', { kind: 'ai', label: 'server → AI (Anthropic)' }],
  [
    (kind) => kind === 'final-response' || kind === 'model-output',
    { kind: 'ai', label: 'AI (Anthropic) → server' },
  ],
  [(kind) => kind.includes('intake'), { kind: 'ai', label: 'server ↔ AI' }],
  [(kind) => kind.includes('tool'), { kind: 'tool', label: 'server ↔ tool (no AI)' }],
  [() => true, { kind: 'local', label: 'server-side' }],
];

/**
 * Order decides: "tool-intake" holds both "intake" and "tool", and the intake rule stands first,
 * so it counts as a step with the AI. A missing type becomes an empty text, which no rule fits but
 * the last. That one fits whatever comes, so `find` has a result and the `!` holds; it has to stay
 * at the end.
 */
export function stepChannel(type: string): Channel {
  const kind = type?.toLowerCase() ?? '';
  return RULES.find(([fits]) => fits(kind))![1];
}
