// The name by which Vyr greets somebody. No name is better than a wrong one: accounts are also called "jo.smith" or "qa_7".

const LONGEST = 24;
const NAME = /^\p{L}[\p{L}\p{M}'’.-]*$/u;
const TITLE =
  /^(?:mr|mrs|ms|miss|mx|dr|prof|professor|sir|madam|frau|herr|mme|mlle|monsieur|madame|sr|sra|srta|sig|rev)\.?$/i;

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
  // "Lindqvist, Ada"
  const [family = '', given] = displayName.split(/\s*,\s*/);
  const words = (given || family).split(/\s+/).filter(Boolean);
  const titles = words.findIndex((word) => !TITLE.test(word));
  const name = words[titles];
  if (!name) return undefined;
  return titles > 0 && titles === words.length - 1 ? { title: words[0]!, name } : { name };
}

function capital(word: string): string {
  if (word !== word.toLocaleLowerCase()) return word;
  const [first = '', ...rest] = word;
  return first.toLocaleUpperCase() + rest.join('');
}
