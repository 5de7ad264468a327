/** The names under which the answers of a form are kept, and what kind of value each holds. */
import type { FormField } from '#shared/documents/form-markup.ts';
import { controlsOf, isChoice } from './field-markup.ts';

export const LONGEST_NAME = 40;

/** Lower-case letters a to z, digits and single underscores, a letter first; empty when nothing is left. */
export function columnNameFrom(raw: string | null | undefined): string {
  const plain = (raw ?? '')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[đĐ]/g, 'd');
  return beginningWithLetter(slugOf(plain)).replace(/_+$/, '');
}

/** The same for a field that the editor names by its label: accents are not folded, and something always comes out. */
export function __slugifyFieldId(label: string, fallback: string, taken: Set<string>): string {
  const id = firstFree(beginningWithLetter(slugOf(label)) || fallback, taken);
  taken.add(id);
  return id;
}

/** The base itself, or the base with the first number that makes it free. */
export function firstFree(base: string, taken: ReadonlySet<string>): string {
  if (!taken.has(base)) return base;
  for (let n = 2; n < 1000; n++) {
    const numbered = withEnding(base, String(n));
    if (!taken.has(numbered)) return numbered;
  }
  let id = withEnding(base, randomName(4));
  while (taken.has(id)) id = withEnding(base, randomName(4));
  return id;
}

export function slugOf(text: string): string {
  return text
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_+|_+$/g, '')
    .slice(0, LONGEST_NAME);
}

/** So many characters of a to z and 0 to 9. */
export function randomName(length: number): string {
  return Array.from({ length }, () => Math.floor(Math.random() * 36).toString(36)).join('');
}

/** What the controls inside an element answer with. */
export function valueTypeOf(scope: Element): FormField['type'] {
  const controls = controlsOf(scope);
  const inputs = controls.filter((control) => control instanceof HTMLInputElement);
  if (inputs.length < controls.length) return 'string';
  const boxes = inputs.filter(({ type }) => type === 'checkbox');
  const [box] = boxes;
  if (boxes.length > 1) return 'string';
  if (box) return isOneOfSeveral(box) ? 'string' : 'boolean';
  if (inputs.some(isChoice)) return 'string';
  return inputs[0]?.type === 'number' ? 'number' : 'string';
}

function isOneOfSeveral(box: HTMLInputElement): boolean {
  const named = [...(box.form?.elements ?? [])].filter(
    (other) => other instanceof HTMLInputElement && other.type === 'checkbox' && other.name === box.name,
  );
  return box.name !== '' && named.length > 1;
}

function beginningWithLetter(name: string): string {
  return !name || /^[a-z]/.test(name) ? name : `f_${name}`.slice(0, LONGEST_NAME);
}

/** A name that is as long as it may be gives way to its ending. */
function withEnding(base: string, ending: string): string {
  return `${base.slice(0, LONGEST_NAME - ending.length - 1)}_${ending}`;
}
