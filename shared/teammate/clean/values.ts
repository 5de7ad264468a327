// What an offer says comes from another device, and reaches screens only in these forms.
import { cutWhole } from '../../text/cut-whole.ts';
import { UNSAFE } from '../patterns.ts';

const EACH_UNSAFE = new RegExp(UNSAFE.source, 'g');

/** Empty for what is no text. */
export function cutText(value: unknown, most: number): string {
  return typeof value === 'string' ? cutWhole(value, most) : '';
}

/** With a blank for each character that could make it read as something else: places in the text stay where they are. */
export function shownText(value: unknown, most: number): string {
  return cutText(value, most).replace(EACH_UNSAFE, ' ');
}

/** Nothing for what is no whole number between the two. */
export function wholeWithin(value: unknown, least: number, most: number): number | undefined {
  return Number.isSafeInteger(value) && Number(value) >= least && Number(value) <= most
    ? Number(value)
    : undefined;
}

/** Something that can be shown as the name of a person, or of a choice. */
export function isName(text: string): boolean {
  return text.trim() !== '' && !UNSAFE.test(text);
}

/** The ref of a row; of several computers' lists a device, a colon, and the computer's own ref. */
export function isPickRef(value: unknown): value is string {
  return typeof value === 'string' && /^[^\u0000-\u001f]{1,129}$/.test(value);
}

/** Without the fields that have no value. */
export function present<Fields extends object>(
  given: Fields,
): { [Name in keyof Fields]?: NonNullable<Fields[Name]> } {
  const known = Object.entries(given).filter(([, value]) => value !== undefined && value !== null);
  return Object.fromEntries(known) as never;
}
