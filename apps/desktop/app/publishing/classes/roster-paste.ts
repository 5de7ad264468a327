// The names of a class, out of whatever a teacher pastes: a column of a spreadsheet, a numbered list, the addresses of a
// mail.
import { oneLine } from '#shared/text/one-line.ts';

export const ROSTER_LIMITS = {
  /** In characters as people count them. */
  maxNameLength: 60,
};

/** More than any name needs. A line that goes on for pages would keep the patterns below busy. */
const LONGEST_LINE = 500;

const ADDRESS = /[^\s<>()[\],;:"'@]+@[^\s<>()[\],;:"'@]+/g;
const LIST_NUMBER = /^(?:no\.?\s*)?\d{1,3}\s*[.)\]:\-–]?\s+/i;
const TIGHT_NUMBER = /^\d{1,3}[.)\]:]\s*/;

/** Folded, in the languages in which lists are most often headed. */
const HEADINGS = new Set(
  [
    ...['name', 'names', 'full name', 'first name', 'last name', 'surname', 'given name', 'family name'],
    ...['student', 'students', 'student name', 'pupil', 'pupils', 'learner', 'no', 'nr', 'number'],
    ...['class', 'group', 'grade'],
    ...['email', 'e mail', 'mail', 'email address', 'vorname', 'nachname', 'schuler', 'schulerin', 'klasse'],
    ...['nombre', 'apellido', 'apellidos', 'alumno', 'alumnos', 'nom', 'prenom', 'eleve', 'eleves', 'nome'],
    ...['cognome', 'studente', 'studenti', 'aluno', 'alunos', 'navn', 'namn', 'elev', 'naam', 'leerling'],
  ].map(folded),
);

const GIVEN = new Set([
  ...['first name', 'given name', 'first', 'vorname', 'nombre', 'prenom', 'nome', 'voornaam', 'fornavn'],
  ...['fornamn', 'imie'],
]);
/** "Name" beside "Vorname", too. */
const FAMILY = new Set([
  ...[
    'last name',
    'surname',
    'family name',
    'last',
    'nachname',
    'familienname',
    'name',
    'apellido',
    'apellidos',
  ],
  ...[
    'nom',
    'cognome',
    'apelido',
    'sobrenome',
    'achternaam',
    'etternavn',
    'efternavn',
    'efternamn',
    'nazwisko',
  ],
]);

/** Above a list only: further down, somebody may be called so. */
const ON_TOP = new Set([
  ...[
    ...HEADINGS,
    ...GIVEN,
    ...FAMILY,
    'id',
    'first',
    'last',
    'class list',
    'klassenliste',
    'liste de classe',
    'lista de clase',
  ],
  ...['elenco classe', 'klassenlijst', 'klasslista', 'klasseliste'],
]);

/** Folded, such as "class 7b", "7b" and "5th grade". */
const CLASS_WITH_NUMBER =
  /^(?:(?:class|year|grade|form|group|klasse|gruppe|classe|groupe|clase|grupo|klas|groep) ?\d{1,2} ?\p{L}?|\d{1,2} ?\p{L}|\d{1,2}(?:st|nd|rd|th) (?:class|year|grade|form))$/u;

/** One name a line, in their order. */
export function parseRosterPaste(text: unknown): string[] {
  if (typeof text !== 'string') return [];
  const lines = text.split(/\r\n?|\n/).map((line) => line.slice(0, LONGEST_LINE));
  const first = lines.findIndex((line) => line.trim());
  const heading = first >= 0 && isHeading(lines[first]!) ? lines.splice(first, 1)[0]! : '';
  const nameOf = nameInTwo(heading) ?? ((line) => cellsOf(line).map(cleanStudentName).find(Boolean));
  return lines.flatMap((line) => nameOf(line) ?? []);
}

/** Where the heading has a column for the first name and one for the surname, these two make a name. */
function nameInTwo(heading: string): ((line: string) => string | undefined) | undefined {
  const separator = /[\t;]/.exec(heading)?.[0];
  if (!separator) return undefined;
  const columns = heading.split(separator).map(folded);
  const places = [GIVEN, FAMILY].map((names) => columns.findIndex((column) => names.has(column)));
  if (places.includes(-1) || places[0] === places[1]) return undefined;
  return (line) => {
    const cells = line.split(separator).map((cell) => cell.replace(/^\s*"(.*)"\s*$/, '$1'));
    return cleanStudentName(places.map((place) => cleanStudentName(cells[place])).join(' ')) || undefined;
  };
}

/** What was typed while names were being added: the lines with these, or with none, are gone. */
export function typedSince(text: string, added: readonly string[]): string {
  const isLeft = (line: string) => !parseRosterPaste(line).every((name) => added.includes(name));
  return text
    .split(/(?<=\n)/)
    .filter(isLeft)
    .join('');
}

/** Those names that stand twice, or are in the class already: answers are told apart by the name alone. */
export function sharedNames(names: readonly string[], inClass: readonly string[] = []): string[] {
  const known = new Set(inClass.map(nameKey));
  const shared = new Map<string, string>();
  for (const name of names) {
    const key = nameKey(name);
    if (known.has(key)) shared.set(key, name);
    known.add(key);
  }
  return [...shared.values()];
}

function nameKey(name: string): string {
  return oneLine(name).toLowerCase();
}

/** Empty for a cell that holds no name. */
export function cleanStudentName(cell: unknown): string {
  if (typeof cell !== 'string') return '';
  const name = oneLine(
    cell
      .slice(0, LONGEST_LINE)
      .replace(ADDRESS, ' ')
      .replace(/^[\s•·\-–—*>]+/, '')
      .replace(LIST_NUMBER, '')
      .replace(TIGHT_NUMBER, '')
      .replace(/[\u0000-\u001f\u007f<>]/g, ' '),
  ).replace(/[\s,;:|]+$/, '');
  if (/^\d*$/.test(name) || HEADINGS.has(folded(name))) return '';
  return [...name].slice(0, ROSTER_LIMITS.maxNameLength).join('').trim();
}

/** One word of a heading isn't enough: "No, Min-jun" is a student. */
function isHeading(line: string): boolean {
  const isOne = (cell: string) => !cell || ON_TOP.has(cell) || CLASS_WITH_NUMBER.test(cell);
  const cells = line.split(/[\t,;]/).map(folded);
  return cells.every((cell) => isOne(cell) || cell.split(' ').every(isOne));
}

/** A comma belongs to a name ("Berg, Aino") unless an address tells that it separates. */
function cellsOf(line: string): string[] {
  if (line.includes('\t')) return line.split('\t');
  return /[,;]/.test(line) && line.search(ADDRESS) >= 0 ? line.split(/[,;]/) : [line];
}

function folded(text: string): string {
  return text
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();
}
