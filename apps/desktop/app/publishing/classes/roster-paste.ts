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

/** The headings of columns, folded and without what `FILLERS` has. */
const GIVEN =
  headings(`first name, first names, first, given name, given names, forename, forenames, vorname, vornamen, rufname,
  nombre, nombres, prenom, prenoms, nome, voornaam, roepnaam, fornavn, fornamn, etunimi, imie, imię, jmeno, krestni jmeno, ime,
  keresztnev, utonev, prenume, adı, ad, ten, имя, имена, ім’я, όνομα, שם פרטי, الاسم الأول, الاسم, 名, 名字, 이름`);
/** "Name" beside "Vorname", too. */
const FAMILY =
  headings(`last name, last names, last, surname, surnames, family name, name, nachname, nachnamen, familienname, zuname,
  apellido, apellidos, nom, noms, nom famille, nom usage, cognome, cognomi, apelido, sobrenome, achternaam, etternavn, efternavn,
  efternamn, sukunimi, nazwisko, prijmeni, priezvisko, prezime, priimek, vezeteknev, csaladnev, nume, nume familie, soyadı, soyad,
  ho, ho dem, фамилия, прізвище, фамилно име, επώνυμο, שם משפחה, اسم العائلة, اللقب, 姓, 姓氏, 성`);
/** In Dutch lists, "de" and "van der" stand in a column of their own. */
const BEFORE_FAMILY = headings('tussenvoegsel, tussenvoegsels, voorvoegsel, voorvoegsels');
const WHOLE =
  headings(`full name, name, names, student, students, pupil, pupils, learner, schuler, schulerin, schuler in,
  schulername, vor und nachname, nachname vorname, name vorname, vorname name, nombre y apellidos, apellidos y nombre, alumno, alumnos,
  nom et prenom, nom prenom, prenom et nom, eleve, eleves, cognome e nome, nome e cognome, nome completo, studente, studenti, aluno,
  alunos, navn, namn, elev, naam, leerling, imie i nazwisko, nazwisko i imie, фио, ученик, 姓名, 氏名, ho va ten, ho ten, adı soyadı`);
/** "Student last name", "Nom de l'élève", "Apellido 2". */
const FILLERS =
  /(?<!\p{L})(?:(?:student|pupil|child|legal|schuler|schulers|kindes|alumno|alumna|eleve)s?|d|l|de|del|du|des|primer|segundo|[12])(?!\p{L})/gu;
/** In these, the surname stands first, and Chinese and Korean names have no blank. */
const SURNAME_FIRST = headings('vezeteknev, csaladnev, ho, ho dem, 姓, 姓氏, 성');

function headings(list: string): ReadonlySet<string> {
  return new Set(list.split(',').map(folded));
}

/** Above a list only: further down, somebody may be called so. */
const ON_TOP = new Set([
  ...[
    ...HEADINGS,
    ...GIVEN,
    ...FAMILY,
    ...WHOLE,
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
  return typeof text === 'string' ? namesOfLines(text.split(LINE_END)).names.filter(Boolean) : [];
}

/** What was typed while names were being added: the lines with these, or with none, are gone. */
export function typedSince(text: string, added: readonly string[]): string {
  const lines = text.split(AFTER_LINE);
  const { names, heading } = namesOfLines(lines);
  const isLeft = names.map((name) => name !== '' && !added.includes(name));
  // Without the names of the columns, the next lines would lose half of theirs.
  if (heading >= 0) isLeft[heading] = isLeft.includes(true, heading);
  return lines.filter((_, at) => isLeft[at]).join('');
}

const LINE_END = /\r\n?|\n/;
const AFTER_LINE = /(?<=\n|\r(?!\n))/;
/** Above the names of the columns may stand the class, the year and the school. */
const MOST_TITLES = 4;

/** The name in each line, empty for one without, and the line that names the columns, or -1. */
function namesOfLines(written: readonly string[]): { names: string[]; heading: number } {
  const lines = written.map((line) => line.slice(0, LONGEST_LINE).trimEnd());
  const first = lines.findIndex((line) => line.trim());
  const isTitle = (at: number) => at === first && isHeading(lines[at]!);
  const readers = lines.slice(0, Math.max(0, first) + MOST_TITLES).map(readerBelow);
  const heading = readers.findIndex(Boolean);
  const names = lines.map((line, at) => {
    if (at === heading || isTitle(at) || (at < heading && /\d{4}/.test(line))) return '';
    return heading >= 0 && at > heading ? readers[heading]!(line) : firstName(line);
  });
  return { names, heading };
}

function firstName(line: string): string {
  return cellsOf(line).map(cleanStudentName).find(Boolean) ?? '';
}

/**
 * Reads the lines of a table whose columns are named here; undefined for any other line. A column for the first name and
 * one for the surname make one name.
 */
function readerBelow(heading: string): ((line: string) => string) | undefined {
  const separator = /[\t;|]/.exec(heading)?.[0] ?? (/,(?!\s)/.test(heading) && !/,\s/.test(heading) ? ',' : '');
  if (!separator) return undefined;
  const split = (line: string) => line.split(separator).map((cell) => cell.replace(/^\s*"(.*)"\s*$/, '$1'));
  const columns = split(heading).map((cell) => folded(folded(cell).replace(FILLERS, ' ')) || folded(cell));
  const placesOf = (names: ReadonlySet<string>) => [...columns.keys()].filter((at) => names.has(columns[at]!));
  const given = placesOf(GIVEN);
  const family = placesOf(FAMILY).filter((at) => !given.includes(at));
  const isInTwo = given.length > 0 && family.length > 0;
  const whole = placesOf(WHOLE).slice(0, 1);
  // A comma belongs to a name, unless there is more to tell that it separates.
  if (!isInTwo && (whole.length === 0 || separator === ',')) return undefined;
  const surname = [...placesOf(BEFORE_FAMILY), ...family];
  const isSurnameFirst = family.some((at) => SURNAME_FIRST.has(columns[at]!));
  const inOrder = isSurnameFirst ? [...surname, ...given] : [...given, ...surname];
  return (line) => {
    const cells = split(line);
    if (cells.length === 1) return firstName(line);
    const parts = (isInTwo ? inOrder : whole).map((place) => oneLine(cells[place] ?? '')).filter(Boolean);
    return cleanStudentName(parts.join(parts.every((part) => UNSPACED.test(part)) ? '' : ' '));
  };
}

const UNSPACED = /^[\p{Script=Han}\p{Script=Hangul}]+$/u;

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
