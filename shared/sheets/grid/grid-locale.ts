// How the language of a sheet writes its numbers, its money and its days.
import type { DayOrder, GridLocale } from '../formula/values.ts';

export function gridLocaleForLang(lang: string): GridLocale {
  const known = locales.get(lang);
  if (known) return known;
  // Some pages write "de_DE".
  const locale = localeOf(lang.replaceAll('_', '-'));
  locales.set(lang, locale);
  return locale;
}

const locales = new Map<string, GridLocale>();

function localeOf(lang: string): GridLocale {
  let parts: Intl.NumberFormatPart[] = [];
  try {
    parts = new Intl.NumberFormat(lang || 'en', { numberingSystem: 'latn' }).formatToParts(1234567.5);
  } catch {
    // No language tag.
  }
  const textOf = (type: string) => parts.find((part) => part.type === type)?.value;
  const locale: GridLocale = { decimal: textOf('decimal') === ',' ? ',' : '.' };
  const group = textOf('group');
  // Not all browsers take the same blank, or the same apostrophe.
  if (group && !/[.,]/.test(group)) locale.group = /\s/.test(group) ? '\u00a0' : '’';
  if (parts.filter(({ type }) => type === 'integer')[1]?.value.length === 2) locale.hasLakhs = true;
  if (parts.length && isSignBehindIn(lang)) locale.isSignBehind = true;
  const day = parts.length && !/^(?:en)?$/i.test(lang) ? dayIn(lang) : '';
  if (day && !/^en\b/i.test(lang)) {
    locale.day = day;
    locale.lang = lang;
  }
  const order = orderIn(day);
  if (order) locale.dayOrder = order;
  return locale;
}

/** As people of this computer's country write it, for pages whose language doesn't say. */
export function ownDayOrder(): DayOrder | undefined {
  return orderIn((ownDay ??= dayIn()));
}

let ownDay: string | undefined;

function orderIn(day: string): DayOrder | undefined {
  if (day.startsWith('yyyy') || !day) return undefined;
  return day.startsWith('dd') ? 'day' : 'month';
}

function isSignBehindIn(lang: string): boolean {
  const money = new Intl.NumberFormat(lang || 'en', {
    style: 'currency',
    currency: 'EUR',
    numberingSystem: 'latn',
  });
  const kinds = money.formatToParts(1).map(({ type }) => type);
  return kinds.indexOf('currency') > kinds.indexOf('integer');
}

/** How a short date stands there: "dd.mm.yyyy". Without a language, as the computer's own country writes it. */
export function dayIn(lang?: string): string {
  const parts = new Intl.DateTimeFormat(lang, {
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    calendar: 'gregory',
    numberingSystem: 'latn',
  }).formatToParts(0);
  const letters: Partial<Record<Intl.DateTimeFormatPartTypes, string>> = {
    year: 'yyyy',
    month: 'mm',
    day: 'dd',
  };
  // Some write a word for "year" behind it, or marks that nobody sees.
  return parts.map(({ type, value }) => letters[type] ?? value.replace(/\p{Cf}|\s*\p{L}+\.?/gu, '')).join('');
}
