/*
 * Checks the plain functions behind giving a page to a class, without a browser or a service. Most
 * cases concern pasted lists: cells are cleaned into names, headings and columns are recognised,
 * and what was already sent is taken out of the field again. The others cover codes, links,
 * progress counts, the message, text sizes and the choice of typeface. Translations are replaced
 * by a function that echoes its key and values.
 */
import { expect, test } from 'vitest';
import type { StudentProgress } from '#shared/service/classes.ts';
import { workedMs } from '../../../../../scripts/worked-ms.ts';
import { normalizeAssignCode } from './assign-code.ts';
import { composeClassMessage } from './class-message.ts';
import { fittedSize } from './fit-width.ts';
import { needsSystemFace } from './needs-system-face.ts';
import { groupProgress, linkStem, liveCounts, shareAnswered, shortLink } from './progress.ts';
import { cleanStudentName, parseRosterPaste, sharedNames, typedSince } from './roster-paste.ts';

// Accented Latin letters, curly quotes and the euro sign don't need it. One text in another script
// is enough, and no text at all needs nothing.
test.each([
  [['Zoë Šimić', '“5 €”'], false],
  [['Zoë', 'Мия'], true],
  [['美亜'], true],
  [[], false],
])('%j needs the system face: %s', (texts, needs) => expect(needsSystemFace(...texts)).toBe(needs));

test('a code is the same however it is typed', () => {
  expect([' coast-7 ', 'COAST7', 'co ast 7'].map(normalizeAssignCode)).toEqual(Array(3).fill('COAST7'));
});

// Numbering goes only from the front, so “Noah 2” keeps its figure. The last row shows the limit
// of 60, counted in code points: each emoji has four, so 15 of the 40 remain whole.
test.each([
  ['1. Aino Berg', 'Aino Berg'],
  ['No. 12 Aino Berg', 'Aino Berg'],
  ['3)Aino', 'Aino'],
  ['• – Aino  Berg ;', 'Aino Berg'],
  ['<b>Aino</b>', 'b Aino /b'],
  ['Noah 2', 'Noah 2'],
  ['Aino aino@school.test', 'Aino'],
  ['1234', ''],
  ['Élèves:', ''],
  ['Full  name', ''],
  [null, ''],
  ['👩🏽‍🎓'.repeat(40), [...'👩🏽‍🎓'.repeat(40)].slice(0, 60).join('')],
])('%j is the name %j', (cell, name) => expect(cleanStudentName(cell)).toBe(name));

// All three kinds of line end separate students. A line with nothing but a number gives no name,
// and “Hugo” stays beside “Blanc, Hugo” because whole names are compared.
test('a pasted list gives one name a line, whatever stands beside it', () => {
  const pasted = 'No\tName\tMail\r\n1\tBerg, Aino\ta@x.test\rBilal <b@x.test>, 7b\n\nBlanc, Hugo\n1990\nHugo';
  expect(parseRosterPaste(pasted)).toEqual(['Berg, Aino', 'Bilal', 'Blanc, Hugo', 'Hugo']);
  // One very long line must not make the work grow out of hand, as a backtracking pattern would on
  // it.
  const begun = workedMs();
  expect(parseRosterPaste(`${'a'.repeat(60_000)},@`)).toHaveLength(1);
  expect(workedMs() - begun).toBeLessThan(1000);
});

// The heading decides the order: first name, then what stands between, then surname. Patronymics
// are left out, Chinese names are joined without a space, and a missing first name leaves the
// surname alone. Names above the heading stay, as Ida does.
test.each([
  ['Nachname\tVorname\tKlasse\nMüller\tAnna\t7b\nSchmidt\tBen\t7b', ['Anna Müller', 'Ben Schmidt']],
  ['First name\tSurname\nAda\tOkafor\n\tLee', ['Ada Okafor', 'Lee']],
  ['Surname\tForename\nNo\tMin-jun', ['Min-jun No']],
  ['Nr;Nom;Prénom\n1;Blanc;Hugo', ['Hugo Blanc']],
  ['Schuljahr 2026/27\n\nLfd. Nr.\tName\tVorname\tGeburtsdatum\n1\tMüller\tAnna\t1.2.2015', ['Anna Müller']],
  ['Student Last Name,Student First Name\nLee,Ada', ['Ada Lee']],
  ['"Surname","Forename"\n"Lee","Ada"', ['Ada Lee']],
  ['Apellido 1\tApellido 2\tNombre\nRuiz\tSanz\tEva', ['Eva Ruiz Sanz']],
  ['Voornaam\tTussenvoegsel\tAchternaam\nEva\tde\tVries\nBas\t\tSmit', ['Eva de Vries', 'Bas Smit']],
  ['Фамилия\tИмя\tОтчество\nИванова\tАнна\tПетровна', ['Анна Иванова']],
  ['| 姓 | 名 |\n| --- | --- |\n| 王 | 小明 |', ['王小明']],
  ['Geburtsdatum\tName\n1.2.2015\tAnna Müller', ['Anna Müller']],
  ['Ida\nNachname\tVorname\nMüller\tAnna', ['Ida', 'Anna Müller']],
])('first names and surnames in columns of their own: %j', (pasted, names) => {
  expect(parseRosterPaste(pasted)).toEqual(names);
});

// “No” could be a heading for numbers, too. Dropping the real heading must not take the student on
// the next line with it.
test.each([
  'Name,Email',
  'Name\tGrade',
  '\nLast name, First name',
  'Nr.\tName',
  'Class 7b',
  'Klasse 7 b; Name',
  'ID, Name',
  'First, Last',
  'Name Email',
  'Year 7',
  'Grade 7',
  '7B',
  'Form 7B',
  'Group 3',
  '5th grade',
  'Class list',
])('a list headed %j begins with its first student', (heading) =>
  expect(parseRosterPaste(`${heading}\nNo, Min-jun\nBilal`)).toEqual(['No, Min-jun', 'Bilal']),
);

test('a student whose name is also a word of headings stays, in the first line too', () => {
  expect(parseRosterPaste('No, Min-jun\nNomen, Class')).toEqual(['No, Min-jun', 'Nomen, Class']);
});

const student = (position: number, openedAt: string | null, answeredAt: string | null): StudentProgress => ({
  name: `S${position}`,
  position,
  openedAt,
  answeredAt,
});

// Names are compared whole: “Bilala” isn't Bilal with a letter added, so the line stays, with its
// line end.
test.each([
  ['Aino\nBilal', ''],
  ['Aino\nBilal\nCarla\nDo', 'Carla\nDo'],
  ['Aino\nBilala\n', 'Bilala\n'],
])('of %j, what was typed since Aino and Bilal were sent is left: %j', (text, left) =>
  expect(typedSince(text, ['Aino', 'Bilal'])).toBe(left),
);

test('a class list that was sent leaves its field', () => {
  const list = 'Nachname\tVorname\nMüller\tAnna\nSchmidt\tBen\n';
  const sent = parseRosterPaste(list);
  expect(typedSince(list, sent)).toBe('');
  // The heading remains above the new row, since without it the order of Lee and Ada could no
  // longer be read.
  expect(typedSince(`${list}Lee\tAda`, sent)).toBe('Nachname\tVorname\nLee\tAda');
});

test('the progress of a class: who waits by the roster, who has answered by the time', () => {
  const progress = [
    student(3, null, '2026-01-01T10:00'),
    student(2, 'x', null),
    student(0, null, null),
    student(1, 'x', '2026-01-01T10:00'),
    student(4, 'x', '2026-01-01T11:00'),
  ];
  // Student 4 answered last and comes first; 1 and 3 answered at the same time and follow by
  // position. Student 3 has no opening time, but an answer counts as having joined, which makes
  // four.
  const { waiting, answered } = groupProgress(progress);
  expect([waiting, answered].map((group) => group.map(({ position }) => position))).toEqual([
    [0, 2],
    [4, 1, 3],
  ]);
  expect(liveCounts(null, progress)).toEqual({ joined: 4, answered: 3, members: 5 });
  const counts = { opened: 9, answered: 8, members: 4, unnamedAnswers: 0 };
  expect(liveCounts({ counts }, null)).toEqual({ joined: 9, answered: 8, members: 4 });
  // Eight answers from four members are held at 1, and an empty class gives 0 instead of a
  // division by zero.
  expect([liveCounts({ counts }, null), liveCounts(null, [])].map(shareAnswered)).toEqual([1, 0]);
});

test('a link is shown short, and apart from its code', () => {
  expect(shortLink('HTTPS://lumivex.test/a/COAST7/')).toBe('lumivex.test/a/COAST7');
  expect(linkStem('http://lumivex.test/a/COAST7', 'COAST7')).toBe('lumivex.test/a/');
  expect(linkStem('http://lumivex.test/a/COAST7', 'TIDES7')).toBe('lumivex.test/a/COAST7');
});

test('the message names the day and the missing only when there are some', () => {
  const t = (key: string, values?: object) => `${key} ${Object.values(values ?? {}).join(' ')}`.trim();
  const about = { t, title: 'T', link: 'L', includeNames: true };
  expect(composeClassMessage({ ...about, due: 'Friday', missing: ['A', 'B'] })).toBe(
    'giveClass.message.withDue T L Friday\ngiveClass.message.stillToDo A, B\ngiveClass.message.howTo',
  );
  expect(composeClassMessage({ ...about, missing: [] })).toBe(
    'giveClass.message.plain T L\ngiveClass.message.howTo',
  );
});

test('a text that is too wide shrinks to its place', () => {
  // 100 × 200 / 400 is 50. An exact fit needs no change, and 100 × 200 / 9000 would be 2, so the
  // smallest size, 14, is used.
  expect([fittedSize(100, 400, 200), fittedSize(100, 200, 200), fittedSize(100, 9000, 200)]).toEqual([
    50,
    null,
    14,
  ]);
});

// Upper and lower case don't tell names apart, and the later spelling is reported. Ida is found
// three times in all but named once.
test('names that the grade book couldn’t tell apart are found, also in the class as it is', () => {
  expect(sharedNames(['Mia', 'Leo', 'MIA', 'Mia B.'])).toEqual(['MIA']);
  expect(sharedNames(['Leo', 'Ida'], ['Ida', 'Ida'])).toEqual(['Ida']);
});
