// The texts of an explainer that a person can write over, and what each of them is.

import type { ScriptPath } from '#shared/motion/explainer/script.ts';
import { oneLine } from '#shared/text/one-line.ts';

export interface StudioField {
  /** Where the text stands in the script; the page marks the element that shows it with the same path. */
  path: ScriptPath;
  value: string;
}

export type FieldRole = (typeof ROLES)[number][0] | 'other';

export function fieldRole(path: ScriptPath): FieldRole {
  return ROLES.find(([, form]) => form.test(path))?.[0] ?? 'other';
}

export interface FoundField {
  field: StudioField;
  /** Where in the field the text begins, for a word of the narration. */
  at?: number;
}

/** The field of a text that was clicked on the stage; null when the scene has none such. */
export function fieldForText(
  { fields, narration }: { fields: readonly StudioField[]; narration: StudioField | null },
  text: string,
): FoundField | null {
  const sought = flat(text);
  if (!sought) return null;
  const all = narration ? [...fields, narration] : fields;
  const whole = all.find(({ value }) => flat(value) === sought);
  if (whole) return { field: whole };
  const at = narration?.value.toLowerCase().indexOf(sought) ?? -1;
  if (narration && at >= 0) return { field: narration, at };
  const part = all.find(({ value }) => {
    const own = flat(value);
    return own !== '' && (own.includes(sought) || sought.includes(own));
  });
  return part ? { field: part } : null;
}

/** The first that fits holds. */
const ROLES = [
  ['heading', /^title$/],
  ['label', /^director\.acts\.\d+\.T\./],
  ['narration', /\.narration$/],
  ['title', /^scenes\.\d+\.title$/],
  ['kicker', /^scenes\.\d+\.kicker$/],
  ['question', /^scenes\.\d+\.check\.q$/],
  ['answer', /^scenes\.\d+\.check\.options\.\d+$/],
  ['point', /^scenes\.\d+\.points\.\d+\.text$/],
  ['side', /(?:^|\.)(?:left|right)\.(?:title|points\.\d+)$/],
  ['center', /\.center$/],
  ['date', /\.date$/],
  ['note', /\.note$/],
  ['label', /\.(?:label|text)$/],
] as const;

function flat(text: string): string {
  return oneLine(text).toLowerCase();
}
