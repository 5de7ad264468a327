// Plays the translation of the designs' own words: this service has nobody who translates. Each design takes a second.
import type { KitTranslation, KitTranslationAnswer } from '#shared/service/admin/template-kits.ts';
import type { Touched } from '../touched.ts';

const KIT_MS = 1000;
/** What people can have their designs in. The first are translated already. */
const LANGUAGES = ['de', 'fr', 'es', 'it', 'pt', 'ja'];
const TRANSLATED_BEFORE = 2;

export function kitTranslations(touched: Touched, total: number, now: number): KitTranslation[] {
  return LANGUAGES.map((language, at) => {
    const began = touched.of(`kit-translation/${language}`).began ?? (at < TRANSLATED_BEFORE ? 0 : null);
    const done = began === null ? 0 : Math.min(total, Math.floor((now - Number(began)) / KIT_MS));
    return { language, done, total, isRunning: began !== null && done < total };
  });
}

/** Of one language, or of all. */
export function translateKits(
  touched: Touched,
  total: number,
  now: number,
  language?: unknown,
): KitTranslationAnswer {
  const asked = kitTranslations(touched, total, now).filter(
    (one) => language === undefined || one.language === language,
  );
  const missing = asked.filter(({ done, isRunning }) => done < total && !isRunning);
  for (const one of missing) touched.change(`kit-translation/${one.language}`, { began: now });
  if (missing.length > 0) return { started: true };
  if (asked.length === 0) return { started: false, reason: 'Designs aren’t translated into this language.' };
  const isRunning = asked.some((one) => one.isRunning);
  return { started: false, reason: isRunning ? 'It is on its way.' : 'Everything is translated.' };
}
