// What the texts that Vyr writes along with are made of, and how long they may be.
import type { AC_CALL } from '#shared/device-ai/routing/call-ids.ts';

export type WriterCall = (typeof AC_CALL)[keyof typeof AC_CALL];

/** Characters. */
export const BUDGET = {
  /** Behind the caret. */
  after: 300,
  /** Passages of other files. */
  pack: 1200,
  packMax: 4000,
  /** A beginning of this length is worth being kept by the engine. */
  cacheable: 12_000,
  snapshot: 6000,
} as const;

export const CURSOR = '⟨CURSOR⟩';
export const CURRENT_BLOCK = '⟦current block⟧';

export type TagAttributes = Record<string, string | number | false | undefined>;

/** `attributes` in their order; false and undefined leave one out. */
export function openTag(name: string, attributes: TagAttributes = {}): string {
  const written = Object.entries(attributes).map(([key, value]) =>
    value === false || value === undefined ? '' : ` ${key}="${value}"`,
  );
  return `<${name}${written.join('')}>`;
}

/** On lines of their own. */
export function tagged(name: string, content: string, attributes?: TagAttributes): string {
  return `${openTag(name, attributes)}\n${content}\n</${name}>`;
}

export function oneLine(value: unknown, unwanted: RegExp, length: number): string {
  if (typeof value !== 'string') return '';
  return value.replace(unwanted, ' ').replace(/\s+/g, ' ').trim().slice(0, length);
}
