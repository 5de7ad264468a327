/**
 * The texts of the tools in the frame, under keys that begin "toolDialogs.". They stand in the list that the shell
 * translates, or a tool brings its own in English; what the shell sends takes their place.
 */
import { FRAME_LANGUAGE_KEY } from '#shared/frame/frame-language.ts';
import { FRAME_STRINGS } from '#shared/frame/frame-strings.ts';

export function defineToolStrings(defaults: Record<string, string>): void {
  Object.assign(english, defaults);
}

export function setToolStrings(strings: Record<string, string>): void {
  for (const [key, text] of Object.entries(strings)) if (typeof text === 'string') localised[key] = text;
}

/** The text under a key, with `{name}` filled from the values. A key without a text comes back itself. */
export function tr(key: string, values: Record<string, string | number> = {}): string {
  const text = localised[key] ?? english[key] ?? key;
  return text.replace(/\{(\w+)\}/g, (gap, name: string) => String(values[name] ?? gap));
}

/** The direction in which the tools are written. */
export function uiDir(): 'ltr' | 'rtl' {
  return /^(ar|dv|fa|he|ps|sd|ug|ur|yi)\b/i.test(uiLanguage()) ? 'rtl' : 'ltr';
}

export function uiLanguage(): string {
  return localised[FRAME_LANGUAGE_KEY] ?? 'en';
}

const english: Record<string, string> = { ...FRAME_STRINGS };
const localised: Record<string, string> = Object.create(null);
