// The name by which Vyr greets somebody. No name is better than a wrong one: accounts are also called "jo.smith" or "qa_7".
import { VN_FAMILY, VN_GIVEN } from '#shared/asks/reader/people/given-names.ts';
import { fold } from '#shared/text/fold.ts';

const LONGEST = 24;
const NAME = /^\p{L}[\p{L}\p{M}'’.-]*$/u;
/** Also "Mag.", "Ing." and "Dr.in": no name ends with a full stop, but for an initial. */
const TITLE =
  /^(?:(?:mr|mrs|ms|miss|mx|dr|prof|professor|sir|madam|frau|herr|mme|mlle|monsieur|madame|sr|sra|srta|sig|rev|dipl\.?-\p{L}+)\.?|\p{L}{2,}\.(?:in)?)$/iu;
/** "Dr. med." is one title. */
const OF_TITLE = /^(?:med|phil|jur|iur|rer|nat|pol|oec|ing|dent|vet|theol|habil|h\.?c)\.$/i;
/** "Ma" is a name, "MA" isn't. */
const DEGREE =
  /^(?:Ph\.? ?D|D\.?Phil|Ed\.?D|[MJD]\.?D|LL\.?[BMD]|[BM]\.?(?:A|Sc|S|Eng|Ed)|MBA|DDS|RN|CPA|Esq|Jr|Sr|I{2,3}|IV)\.?$/;

export function greetingName(displayName: string | null | undefined): string | undefined {
  const whole = (displayName ?? '').trim();
  const words = addressWords(whole);
  if (!words) return undefined;
  const { title, name } = words;
  if (name.length > LONGEST || /[\d_@]/.test(name) || !NAME.test(name)) return undefined;
  if (/[-.]/.test(name) && !/\s/.test(whole) && name === name.toLowerCase()) return undefined;
  return title ? `${capital(title)} ${capital(name)}` : capital(name);
}

/** A title goes with the one name that follows it: "Ms. Okafor", but "Ada" for "Dr. Ada Lindqvist". */
function addressWords(displayName: string): { title?: string; name: string } | undefined {
  // "Lindqvist, Ada", and "Ada Lindqvist, PhD"
  const [family = '', ...others] = displayName.split(/\s*,\s*/);
  const isNoGiven = (word: string) =>
    DEGREE.test(word) || /\p{L}{2,}\.$/u.test(word) || (/^\p{Lu}{2,4}$/u.test(word) && /\p{Ll}/u.test(family));
  // "Dr. Müller, Dentist"
  const hasTitle = TITLE.test(family.split(/\s+/)[0]!);
  const given = hasTitle ? undefined : others.find((part) => !part.split(/\s+/).every(isNoGiven));
  const words = (given || family).split(/\s+/).filter(Boolean);
  const titles = words.findIndex((word, at) => !TITLE.test(word) && !(at > 0 && OF_TITLE.test(word)));
  const name = isVietnamese(words.slice(titles)) ? words.at(-1) : words[titles];
  if (!name || isNoName(name, words)) return undefined;
  return titles > 0 && titles === words.length - 1 ? { title: words[0]!, name } : { name };
}

/** "Nguyễn Văn An" is An; "Mai Schmidt" is Mai. */
function isVietnamese(words: readonly string[]): boolean {
  const [family = '', given = ''] = [words[0], words.at(-1)].map((word) => fold(word ?? ''));
  return words.length > 1 && VN_FAMILY.has(family) && VN_GIVEN.has(given);
}

/** "J. R. Smith", "The Smith Family", and "김 민수", where the family's name comes first. */
function isNoName(name: string, words: readonly string[]): boolean {
  return (
    /^(?:\p{L}|(?:\p{L}\.)+\p{L}?|the)$/iu.test(name) ||
    words.some((word) => /^(?:family|familie|familia|família|famille|famiglia|familjen)$/i.test(word)) ||
    (words.length > 1 && /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/u.test(name))
  );
}

function capital(word: string): string {
  if (word !== word.toLocaleLowerCase()) return word;
  const [first = '', ...rest] = word;
  return first.toLocaleUpperCase() + rest.join('');
}
