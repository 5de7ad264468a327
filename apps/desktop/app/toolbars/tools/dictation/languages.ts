// The languages in which one can dictate, and what is said for a mark or a new line.

export interface VoiceCommand {
  /** In lower case, with single spaces. */
  words: string;
  /** What is written behind the words before; without it, a line ends. */
  mark?: string;
  paragraph?: boolean;
}

/** The first one of a language is taken where its region isn't known. */
export const VOICE_LANGS: readonly { tag: string; name: string }[] = [
  { tag: 'en-US', name: 'English (US)' },
  { tag: 'en-GB', name: 'English (UK)' },
  { tag: 'ar-EG', name: 'العربية' },
  { tag: 'cs-CZ', name: 'Čeština' },
  { tag: 'da-DK', name: 'Dansk' },
  { tag: 'de-DE', name: 'Deutsch' },
  { tag: 'es-ES', name: 'Español' },
  { tag: 'fr-FR', name: 'Français' },
  { tag: 'hi-IN', name: 'हिन्दी' },
  { tag: 'it-IT', name: 'Italiano' },
  { tag: 'ja-JP', name: '日本語' },
  { tag: 'ko-KR', name: '한국어' },
  { tag: 'nl-NL', name: 'Nederlands' },
  { tag: 'pl-PL', name: 'Polski' },
  { tag: 'pt-BR', name: 'Português (Brasil)' },
  { tag: 'pt-PT', name: 'Português (Portugal)' },
  { tag: 'ru-RU', name: 'Русский' },
  { tag: 'sv-SE', name: 'Svenska' },
  { tag: 'tr-TR', name: 'Türkçe' },
  { tag: 'zh-CN', name: '中文' },
];

/** The recognition language for a document's language. */
export function voiceLangFor(documentLang: string): string {
  const wanted = documentLang.trim().toLowerCase();
  const same = VOICE_LANGS.find(({ tag }) => tag.toLowerCase() === wanted);
  const base = `${wanted.split('-')[0]}-`;
  return (same ?? VOICE_LANGS.find(({ tag }) => tag.toLowerCase().startsWith(base)))?.tag ?? 'en-US';
}

/** By the first part of a language tag. Of two phrases that begin alike, the longer one comes first. */
export const COMMANDS: Readonly<Record<string, readonly VoiceCommand[]>> = {
  en: [
    { words: 'new paragraph', paragraph: true },
    { words: 'new line' },
    { words: 'exclamation mark', mark: '!' },
    { words: 'exclamation point', mark: '!' },
    { words: 'question mark', mark: '?' },
    { words: 'full stop', mark: '.' },
    { words: 'semicolon', mark: ';' },
    { words: 'comma', mark: ',' },
    { words: 'colon', mark: ':' },
  ],
  de: [
    { words: 'neuer absatz', paragraph: true },
    { words: 'neue zeile' },
    { words: 'ausrufezeichen', mark: '!' },
    { words: 'fragezeichen', mark: '?' },
    { words: 'doppelpunkt', mark: ':' },
    { words: 'strichpunkt', mark: ';' },
    { words: 'semikolon', mark: ';' },
    { words: 'komma', mark: ',' },
    { words: 'punkt', mark: '.' },
  ],
  fr: [
    { words: 'nouveau paragraphe', paragraph: true },
    { words: 'à la ligne' },
    { words: 'nouvelle ligne' },
    { words: "point d'exclamation", mark: '!' },
    { words: 'point d’exclamation', mark: '!' },
    { words: "point d'interrogation", mark: '?' },
    { words: 'point d’interrogation', mark: '?' },
    { words: 'point virgule', mark: ';' },
    { words: 'point-virgule', mark: ';' },
    { words: 'deux points', mark: ':' },
    { words: 'virgule', mark: ',' },
    { words: 'point', mark: '.' },
  ],
  es: [
    { words: 'nuevo párrafo', paragraph: true },
    { words: 'nueva línea' },
    { words: 'signo de exclamación', mark: '!' },
    { words: 'signo de interrogación', mark: '?' },
    { words: 'punto y coma', mark: ';' },
    { words: 'dos puntos', mark: ':' },
    { words: 'coma', mark: ',' },
    { words: 'punto', mark: '.' },
  ],
};
