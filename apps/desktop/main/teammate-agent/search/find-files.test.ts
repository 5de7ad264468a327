/*
 * Checks which files findFiles puts first, which ones it is sure of, and what findValues tells or
 * holds back, for asks in many languages. Each index lives in memory and is closed by the test
 * that opened it, so no state passes between tests. A file goes in by meet, which gives an id;
 * where its content matters, byId turns the id into the row that noteReading needs along with the
 * reading from aboutText. The ask is then understood against a fixed day, which keeps words such
 * as "from November" from depending on when the tests run.
 */
import { expect, test } from 'vitest';
import { AUTO_SEND_MIN_CONFIDENCE } from '#shared/teammate/rules/decide.ts';
import { FileIndex } from './file-index.ts';
import { findFiles } from './find-files.ts';
import { findValues } from './find-values.ts';
import { aboutText } from './reading/file-reading.ts';
import { understandAsk } from './understood-ask.ts';
import { kindOfName } from './walk-folder.ts';
import type { AskPeople } from './whose-paper.ts';

// The search ranks only a limited number of candidates: the larger of limit * 2 and 200, so 200
// for a limit of 10. Of files that fit equally well, the newest are kept, and the old photo would
// be the last of 301. It has to get ahead by its source, which can only be told from its name
// here.
test.each([
  ['WhatsApp', 'IMG-20250102-WA0003.jpg'],
  ['Telegram', 'photo_2025-01-02_10-20-30.jpg'],
])('an old photo from %s is found behind hundreds of newer ones', (messenger, name) => {
  const index = new FileIndex(':memory:');
  const now = new Date('2026-12-28T10:00:00Z');
  // These files are met but get no reading, so name, kind, size and date are all that the search
  // has to go by.
  const meet = (name: string, daysAgo: number) =>
    index.meet({
      path: `/photos/${name}`,
      root: '/photos',
      name,
      folder: 'photos',
      kind: 'image',
      sizeBytes: 1000,
      mtimeMs: now.getTime() - daysAgo * 86_400_000,
    });
  // Ages run from 0 to 29.9 days, so each of these 300 is far newer than the one that is asked
  // for.
  for (let at = 0; at < 300; at++) meet(`DSC_${at}.jpg`, at / 10);
  meet(name, 700);
  const [first] = findFiles(index, understandAsk(`photos from ${messenger}`, now), {
    roots: ['/photos'],
    limit: 10,
  });
  expect(first?.name).toBe(name);
  index.close();
});

// The two thresholds of findFiles meet here. A file must score above 0.2 to be shown, but somebody
// who looks for one file of their own also gets those above 0.05 when nothing better is there.
test('the name of a paper may stand apart in its title; whoever looks for themself finds what only speaks of it', () => {
  const index = new FileIndex(':memory:');
  const text = 'Minutes of the spring meeting\nWe talked about the roof, and whose passport is still missing.';
  // The name is only a date, so neither "minutes" nor "passport" can match it; whatever is found
  // is found through the text.
  const [name, root] = ['2026-04-02.docx', '/papers'];
  const facts = {
    name,
    root,
    path: `${root}/${name}`,
    folder: 'papers',
    kind: 'doc',
    sizeBytes: 100,
    mtimeMs: 0,
  };
  const reading = { ...aboutText(name, { text, whole: true }), sha256: 'a', media: {} };
  // The order matters: noteReading takes the row of a file, and there is no row before meet has
  // made one.
  index.noteReading(index.byId([index.meet(facts)])[0]!, reading);
  const found = (ask: string, isOwn: boolean) =>
    findFiles(index, understandAsk(ask, new Date('2026-12-28')), { roots: [root], limit: 10, isOwn }).length;
  expect(found('the minutes of the meeting', false)).toBe(1);
  // The text merely mentions a passport, which is worth more than 0.05 and no more than 0.2. With
  // isOwn the weak row is shown since no good one exists; without it the list is empty.
  expect([found('my passport', true), found('my passport', false)]).toEqual([1, 0]);
  // Several files may be sent together.
  expect([found('all my passports', true), found('the lease and the passport', true)]).toEqual([0, 0]);
  // Both asks stay empty despite isOwn: one wants many, so the weaker threshold doesn't apply, and
  // the other is a list, for whose parts findFiles turns isOwn off.
  index.close();
});

// The exhibits name Weber neither in their names nor in their texts, so only the folder can bring
// them in, while the papers in the other binder speak of Weber and must stay out.
test.each([
  'everything in the folder Binder Weber',
  'everything in Binder Weber',
  'everything in the Weber folder',
  'the whole Weber binder',
  'Alles im Ordner Weber',
  'tout le dossier Weber',
  'Weberフォルダの全部',
])('"%s" is all that lies there, whatever it is called, and nothing else', (ask) => {
  const index = new FileIndex(':memory:');
  const root = '/home/Clients';
  const meet = (folder: string, name: string, text: string) => {
    const facts = { name, root, path: `${root}/${folder}/${name}`, folder: `Clients/${folder}`, mtimeMs: 0 };
    const id = index.meet({ ...facts, kind: 'pdf', sizeBytes: 100 });
    // Exhibit 1.pdf to Exhibit 9.pdf lie in both binders. With the name alone as the hash,
    // withoutCopies would take each pair for one file and drop one of them, so the folder is part
    // of it.
    const reading = { ...aboutText(name, { text, whole: true }), sha256: folder + name, media: {} };
    index.noteReading(index.byId([id])[0]!, reading);
  };
  for (const name of ['Letter Weber', 'Contract Weber', 'Statement Weber'])
    meet('Binder Weber', `${name}.pdf`, `${name} of May`);
  for (let at = 1; at < 10; at++) meet('Binder Weber', `Exhibit ${at}.pdf`, `Picture ${at} of the roof`);
  for (let at = 1; at < 10; at++) meet('Binder Rossi', `Exhibit ${at}.pdf`, `Mr Weber saw picture ${at}`);
  // A limit of 50 is more than the 21 files here, so a file that is wrongly chosen can't be hidden
  // by the cut.
  const found = findFiles(index, understandAsk(ask, new Date('2026-12-28')), { roots: [root], limit: 50 });
  // A file that lies elsewhere has its score multiplied by 0.49, just under this bar: even a full
  // share of 1 ends at 0.49. It may still be among the rows, but isn't chosen.
  const chosen = found.filter(({ p }) => p! >= 0.5);
  // The 12 are three papers named after Weber and nine exhibits. The set of folders proves that
  // none of them was swapped for one from the other binder.
  expect([chosen.length, new Set(chosen.map(({ folder }) => folder))]).toEqual([
    12,
    new Set(['Clients/Binder Weber']),
  ]);
  index.close();
});

// The counterpart of the test above: naming a folder must not by itself turn an ask for one thing
// into an ask for all. The flag may be absent, which counts as false.
test.each(['the storyboard in the folder Weber', 'Das Storyboard im Ordner Weber'])(
  '"%s" is one thing that lies there',
  (ask) => expect(understandAsk(ask, new Date('2026-12-28')).wantsAll ?? false).toBe(false),
);

test('of papers that are named by a month in any language, those of the asked one come first, and only they are surely meant', () => {
  const index = new FileIndex(':memory:');
  const root = '/home/Bills';
  // No text states a month, so the month has to come from the name, the folder or the file's date.
  const meet = (folder: string, name: string, day: string, text = 'Rechnung\nStadtwerke\nBetrag 88,00 €') => {
    // A date with a time but no zone is read as local time, so a file dates from noon of the given
    // day wherever the test runs.
    const mtimeMs = Date.parse(`${day}T12:00:00`);
    const facts = { name, root, path: `${root}/${folder}/${name}`, folder: `Bills/${folder}`, mtimeMs };
    const id = index.meet({ ...facts, kind: 'pdf', sizeBytes: 100 });
    // Two files are called Rechnung März.pdf and two Invoice March.pdf; the folder in the hash
    // keeps them from being dropped as copies.
    index.noteReading(index.byId([id])[0]!, {
      ...aboutText(name, { text, whole: true }),
      sha256: folder + name,
      media: {},
    });
  };
  // Its date is in January 2026, so for "Rechnung März 2022" only the folder tells the year.
  meet('2022', 'Rechnung März.pdf', '2026-01-05');
  meet('2026', 'Rechnung März.pdf', '2026-04-02');
  meet('2026', 'Rechnung Dezember.pdf', '2026-12-20');
  meet('rent', 'Quittance loyer avril 2026.pdf', '2026-04-30', 'Quittance de loyer');
  meet('rent', 'Quittance loyer mai 2026.pdf', '2026-05-31', 'Quittance de loyer');
  meet('phone', 'Invoice March.pdf', '2026-04-01', 'Invoice');
  // A payslip made on 1 October for month 9: by its date alone it would belong to October, so the
  // T9 in its name has to count as the month.
  meet('pay', 'Lương T9.pdf', '2026-10-01', 'Bảng lương');
  meet('pay', 'Lương T10.pdf', '2026-11-01', 'Bảng lương');
  meet('old phone', 'Invoice March.pdf', '2025-04-03', 'Invoice');
  meet('notes', 'Meeting notes.pdf', '2026-11-10', 'Budget and timeline');
  // Same folder, same text, also of November, and ten days newer than the meeting notes, so it
  // would win a tie. The notes come first because their name has the word that the ask uses for
  // the kind, which gives a share of 0.8 instead of 0.6.
  meet('notes', 'Plan.pdf', '2026-11-20', 'Budget and timeline');
  const found = (ask: string) =>
    findFiles(index, understandAsk(ask, new Date('2026-12-28')), { roots: [root], limit: 10 });
  // The folder is part of the answer because the names alone don't tell the files apart.
  const first = (ask: string) => `${found(ask)[0]?.folder}/${found(ask)[0]?.name}`;
  expect(first('die Rechnung vom März')).toBe('Bills/2026/Rechnung März.pdf');
  expect(first('Rechnung März 2022')).toBe('Bills/2022/Rechnung März.pdf');
  expect(first("la quittance de loyer d'avril")).toBe('Bills/rent/Quittance loyer avril 2026.pdf');
  expect(first('the notes from November')).toBe('Bills/notes/Meeting notes.pdf');
  expect(first('bảng lương tháng 9 năm 2026')).toBe('Bills/pay/Lương T9.pdf');
  expect(found('bảng lương tháng 9 năm 2026')[0]!.score).toBeGreaterThan(0.6);
  expect(first('invoice from March 2025')).toBe('Bills/old phone/Invoice March.pdf');
  // Rows come best first, so the rest are compared with the first one. If nothing else is found,
  // Math.max of an empty list is -Infinity and the check holds as well.
  const [best, ...others] = found('alle Rechnungen von 2022').map(({ score }) => score!);
  expect(Math.max(...others)).toBeLessThan(best! * 0.58);
  index.close();
});

test('a file is found by the number of its invoice, and by its name behind “called”', () => {
  const index = new FileIndex(':memory:');
  const root = '/home/Papers';
  // Globex.pdf has 2024 both in its total and in its date, and must not pass for invoice 2024-118.
  // Calls.docx has the word "called" and a file name in its text, and must not pass for the file
  // that is called so.
  const texts = {
    'Acme.pdf': 'Invoice\nInvoice number 2024-118\nTotal 80.00',
    'Globex.pdf': 'Invoice\nInvoice number 77\nTotal 2024.00\nMarch 2024',
    'notes.txt': 'Buy milk',
    'Calls.docx': 'Notes\nWho called, and who did not: see calls.txt',
  };
  for (const [name, text] of Object.entries(texts)) {
    const facts = { name, root, path: `${root}/${name}`, folder: 'Papers', kind: 'doc', sizeBytes: 100 };
    const id = index.meet({ ...facts, mtimeMs: 0 });
    const about = aboutText(name, { text, whole: true });
    index.noteReading(index.byId([id])[0]!, { ...about, sha256: name, media: {} });
  }
  const best = (ask: string) => {
    const [row] = findFiles(index, understandAsk(ask, new Date('2026-12-28')), { roots: [root], limit: 10 });
    // Being first isn't enough: a best row with 0.8 or less counts as not found.
    return row && row.score! > 0.8 ? row.name : undefined;
  };
  expect(best('invoice number 2024-118')).toBe('Acme.pdf');
  expect(best('the file called notes.txt')).toBe('notes.txt');
  index.close();
});

test('a file that is asked for by its name is the only one that goes, also where that name has nothing but small words', () => {
  const index = new FileIndex(':memory:');
  const root = '/home/Papers';
  const names = ['About us.docx', 'About us.pdf', 'Others.csv', 'Report.docx', 'Report.pdf'];
  // With the novels there are 305 files, more than the 200 candidates that are kept. The five
  // named ones are met first and get the lowest dates, so a cut by date would lose them; they have
  // to be picked by name before it.
  const novels = Array.from({ length: 300 }, (_, at) => `Novel ${at}.docx`);
  for (const [at, name] of [...names, ...novels].entries()) {
    const facts = {
      name,
      root,
      path: `${root}/${name}`,
      folder: 'Papers',
      kind: kindOfName(name),
      sizeBytes: 100,
    };
    const id = index.meet({ ...facts, mtimeMs: at });
    // Each text holds "to do" and "about us", so the words of the asks can't single out a file by
    // its content.
    const about = aboutText(name, { text: `Chapter ${at}. What to do about us?`, whole: true });
    index.noteReading(index.byId([id])[0]!, { ...about, sha256: name, media: {} });
  }
  // What counts is p, not the place in the list. For "Report.docx", with all other factors at 1,
  // the file scores 1 and Report.pdf at most 0.6 for its other ending. As 0.6 is below 0.85 of the
  // best, the first keeps its full 1, and the second is halved to 0.3.
  const sure = (ask: string) =>
    findFiles(index, understandAsk(ask, new Date('2026-12-28')), { roots: [root], limit: 10 })
      .filter(({ p = 0 }) => p >= AUTO_SEND_MIN_CONFIDENCE)
      .map(({ name }) => name);
  expect(sure('Please send me About us.docx')).toEqual(['About us.docx']);
  expect(sure('about us.pdf')).toEqual(['About us.pdf']);
  expect(sure('Can you send me Report.docx?')).toEqual(['Report.docx']);
  // No file has any of these names. A near one such as Others.csv, or a translation of "About us",
  // may be found, but must not be sure enough to go by itself.
  for (const ask of [
    'To do.docx',
    'send me other.csv',
    'Please send me All.docx',
    'Schick mir bitte Über uns.docx',
  ])
    expect(sure(ask), ask).toEqual([]);
  index.close();
});

test('a CV that nobody signed is that of the person by whose name it is called', () => {
  const index = new FileIndex(':memory:');
  const root = '/home/Papers';
  for (const person of ['Ben Okafor', 'Anna Keane']) {
    const name = `CV ${person}.docx`;
    const facts = { name, root, path: `${root}/${name}`, folder: 'Papers', kind: 'doc', sizeBytes: 100 };
    const text = `Curriculum vitae\n${person}\nExperience\nEducation`;
    // Both names have ten characters, so both files get the same date and neither can win by being
    // newer. Only the person decides: "your" points to the one who is asked, "my" to the one who
    // asks.
    const id = index.meet({ ...facts, mtimeMs: person.length });
    index.noteReading(index.byId([id])[0]!, {
      ...aboutText(name, { text, whole: true }),
      sha256: name,
      media: {},
    });
  }
  const first = (ask: string, people: AskPeople) =>
    findFiles(index, understandAsk(ask, new Date('2026-12-28')), { roots: [root], limit: 10, people })[0]?.name;
  expect(first('your CV', { asker: 'Ada Lindqvist', asked: 'Ben Okafor' })).toBe('CV Ben Okafor.docx');
  expect(first('your CV', { asker: 'Ada Lindqvist', asked: 'Anna Keane' })).toBe('CV Anna Keane.docx');
  expect(first('my CV', { asker: 'Anna Keane', asked: 'Ben Okafor' })).toBe('CV Anna Keane.docx');
  index.close();
});

test('the number of a passport that names nobody is told to nobody', () => {
  const index = new FileIndex(':memory:');
  const [name, root] = ['scan.pdf', '/home/Papers'];
  const facts = { name, root, path: `${root}/${name}`, folder: 'Papers', kind: 'pdf', sizeBytes: 100 };
  const id = index.meet({ ...facts, mtimeMs: 0 });
  const about = aboutText(name, { text: 'PASSPORT\nPassport No. 517384920', whole: true });
  index.noteReading(index.byId([id])[0]!, { ...about, sha256: name, media: {} });
  // Neither of the two is named on the page, so nothing shows whose passport it is.
  const people = { asker: 'Ada Lindqvist', asked: 'Ben Okafor' };
  const ask = understandAsk('passport number', new Date('2026-12-28'));
  const found = findValues(index, ask, { roots: [root], people });
  // The file itself is still reported, only its number isn't. In toMatchObject, arrays must agree
  // in length, so this demands no answers at all and exactly one file.
  expect(found).toMatchObject({ fieldAsk: { withheld: true }, answers: [], files: [{ name }] });
  index.close();
});

test('where a value isn’t found, its owner hears that a page which couldn’t be read may have it', () => {
  const index = new FileIndex(':memory:');
  const root = '/home/Papers';
  const reading = (name: string, whole: boolean) => {
    const facts = { name, root, path: `${root}/${name}`, folder: 'Papers', kind: 'pdf', sizeBytes: 100 };
    const id = index.meet({ ...facts, mtimeMs: 0 });
    const about = aboutText(name, { text: '', whole });
    index.noteReading(index.byId([id])[0]!, { ...about, sha256: name, media: {} });
  };
  // A function rather than a value, because the same question is asked before and after the file
  // is there.
  const asked = () =>
    findValues(index, understandAsk('our EIN', new Date('2026-12-28')), { roots: [root] })?.fieldAsk;
  expect(asked()).toEqual({ field: 'us.ein' });
  // An empty text with whole set to false stands for a page that couldn't be read. Only the name
  // hints at the EIN, and that is enough for scan to be set.
  reading('EIN letter.pdf', false);
  expect(asked()).toEqual({ field: 'us.ein', scan: true });
  index.close();
});

test('a numbered draft that is left out keeps no other one out, and a format that is named is the format that comes', () => {
  const index = new FileIndex(':memory:');
  const root = '/home/Deals';
  const meet = (name: string, day: string, text: string) => {
    const mtimeMs = Date.parse(`${day}T12:00:00`);
    const facts = { name, root, path: `${root}/${name}`, folder: 'Deals', mtimeMs };
    const id = index.meet({ ...facts, kind: kindOfName(name), sizeBytes: 100 });
    const reading = { ...aboutText(name, { text, whole: true }), sha256: name, media: {} };
    index.noteReading(index.byId([id])[0]!, reading);
  };
  // Both drafts contain a 4 in "4 May". Leaving out draft 4 must go by the number of the draft;
  // going by any 4 in the text would drop draft 3 as well.
  const agreement = 'Supply agreement\nDRAFT\nThe parties met on 4 May.';
  meet('Supply agreement draft 3.docx', '2026-05-02', agreement);
  // The same text as draft 3 and a week newer, so it would come first if "not draft 4" were
  // missed. The hash is made from the name, so the two don't count as copies.
  meet('Supply agreement draft 4.docx', '2026-05-09', agreement);
  meet('Engagement letter.docx', '2026-05-10', 'Engagement letter\nWe draft the supply agreement for you.');
  meet('Angebot Dach.docx', '2026-06-01', 'Angebot\nDach, 12.000 €');
  // It differs from the Word file only in format and in being a day newer. The Word file can
  // therefore come first only if the ask's format is understood.
  meet('Angebot Dach.pdf', '2026-06-02', 'Angebot\nDach, 12.000 €');
  const first = (ask: string) =>
    findFiles(index, understandAsk(ask, new Date('2026-12-28')), { roots: [root], limit: 10 })[0]?.name;
  for (const ask of [
    'Draft 3 of the supply agreement, not draft 4',
    'the supply agreement, draft 3, not draft 4',
    'draft 3 of the supply agreement, not 4',
    'the supply agreement, but not version 4 and not draft 4',
  ])
    expect(first(ask), ask).toBe('Supply agreement draft 3.docx');
  // "Draft 3, not draft 4" in other languages: the one that isn't wanted is the newer one.
  for (const ask of [
    'Supply agreement draft 3, nicht draft 4',
    'Supply agreement draft 3, niet draft 4',
    'Supply agreement draft 3, non la draft 4',
    'Supply agreement draft 3, inte 4',
  ])
    expect(first(ask), ask).toBe('Supply agreement draft 3.docx');
  for (const ask of [
    'das Angebot fürs Dach als Word-Datei',
    'the roof Angebot Dach as a Word file',
    'Angebot Dach docx',
  ])
    expect(first(ask), ask).toBe('Angebot Dach.docx');
  expect(first('das Angebot fürs Dach als PDF')).toBe('Angebot Dach.pdf');
  index.close();
});

test.each([
  'Everything about the Brandt case',
  'Alles zum Fall Brandt',
  'alle Unterlagen zu Brandt',
  'tout sur l’affaire Brandt',
  'tous les fichiers de Brandt',
  'todos los documentos de Brandt',
  'tutti i documenti su Brandt',
  'tudo sobre o caso Brandt',
  'alle documenten over Brandt',
  'wszystkie dokumenty o sprawie Brandt',
  'все документы по делу Brandt',
])('"%s" is every paper of that case', (ask) => {
  const index = new FileIndex(':memory:');
  const root = '/home/Cases';
  const names = ['Klage Brandt', 'Brief an Brandt', 'Gutachten Brandt', 'Notiz Brandt', 'Vollmacht Brandt'];
  // Klage and Notiz exist for both names, so the kind of paper doesn't separate the cases; only
  // the name Brandt does.
  for (const name of [...names, 'Klage Weber', 'Notiz Weber']) {
    const facts = { name: `${name}.pdf`, root, path: `${root}/${name}.pdf`, folder: 'Cases', mtimeMs: 0 };
    const id = index.meet({ ...facts, kind: 'pdf', sizeBytes: 100 });
    const reading = { ...aboutText(facts.name, { text: name, whole: true }), sha256: name, media: {} };
    index.noteReading(index.byId([id])[0]!, reading);
  }
  const found = findFiles(index, understandAsk(ask, new Date('2026-12-28')), { roots: [root], limit: 50 });
  // All five pass only if the ask is taken as a set, where each row keeps its own score. Otherwise
  // five equal scores of 0.9 would each be halved to 0.45, since none stands clear of the next.
  const chosen = found.filter(({ p }) => p! >= 0.5).map(({ name }) => name.replace('.pdf', ''));
  expect(chosen.toSorted()).toEqual(names.toSorted());
  index.close();
});

test('in eight languages, a paper is found by its format, its sum, its person, its time, and by what it is not', () => {
  const index = new FileIndex(':memory:');
  const root = '/home/Work';
  // Many papers have a near twin: a draft beside the final offer, a Word file beside a PDF with
  // the same text, two invoices that differ in number, person, month and sum.
  const papers: [name: string, day: string, text: string][] = [
    ['Angebot Bad Krämer Entwurf.docx', '2026-10-01', 'Angebot\nENTWURF\nBad Krämer\nGesamt 5.100,00 €'],
    ['Angebot Bad Krämer.pdf', '2026-10-09', 'Angebot\nBad Krämer\nGesamt 5.250,00 €'],
    ['Rechnung 1041 Schulz.pdf', '2026-10-20', 'Rechnung 1041\nSchulz\nOktober 2026\nGesamtbetrag 8.400,00 €'],
    ['Rechnung 1043 Huber.pdf', '2026-12-02', 'Rechnung 1043\nHuber\nDezember 2026\nGesamtbetrag 310,00 €'],
    ['Facture Lumière avril 2026.pdf', '2026-04-30', 'Facture\nLumière SARL\nAvril 2026\nTotal 455,00 €'],
    ['Compte rendu réunion juin.docx', '2026-06-15', 'Compte rendu\nRéunion du 15 juin 2026'],
    ['Acta reunión julio.docx', '2026-07-06', 'Acta de la reunión\n6 de julio de 2026'],
    ['Umowa najmu Kraków.pdf', '2025-09-01', 'Umowa najmu lokalu\nKraków\nPodpisano 1 września 2025'],
    ['Mietvertrag Lager.pdf', '2026-01-10', 'Mietvertrag\nLager\nUnterschrieben am 10.01.2026'],
    ['CV Mehmet Kaya.pdf', '2026-04-04', 'Lebenslauf\nMehmet Kaya\nBerufserfahrung'],
    ['CV Lucía Romero.pdf', '2026-05-05', 'Curriculum vitae\nLucía Romero\nExperiencia'],
    ['Preventivo tetto Bianchi.docx', '2026-06-11', 'Preventivo\nTetto Bianchi\nTotale 12.300,00 €'],
    ['Preventivo tetto Bianchi.pdf', '2026-06-12', 'Preventivo\nTetto Bianchi\nTotale 12.300,00 €'],
    ['Offerte dak Jansen.pdf', '2026-05-15', 'Offerte\nDak Jansen\nTotaal € 9.900,00'],
    ['Offerte tuin De Vries.pdf', '2026-04-15', 'Offerte\nTuin De Vries\nTotaal € 2.750,00'],
    ['Смета ремонт офиса.xlsx', '2026-05-15', 'Смета\nРемонт офиса\nИтого 250 000 ₽'],
  ];
  for (const [name, day, text] of papers) {
    const mtimeMs = Date.parse(`${day}T12:00:00`);
    const facts = { name, root, path: `${root}/${name}`, folder: 'Work', mtimeMs, sizeBytes: 100 };
    const id = index.meet({ ...facts, kind: kindOfName(name) });
    const about = aboutText(name, { text, whole: true });
    index.noteReading(index.byId([id])[0]!, { ...about, sha256: name, media: {} });
  }
  const found = (ask: string) =>
    findFiles(index, understandAsk(ask, new Date('2026-12-28')), { roots: [root], limit: 10 });
  // The asks seldom use the papers' own spelling: "8400 euros" has to meet "8.400,00 €", "Krakowa"
  // has to meet "Kraków", and "Mehmeta" has to meet "Mehmet".
  for (const [ask, name] of [
    ['das Angebot für Krämer, aber nicht den Entwurf', 'Angebot Bad Krämer.pdf'],
    ['die Rechnung über 310 Euro', 'Rechnung 1043 Huber.pdf'],
    ['the invoice for 8400 euros', 'Rechnung 1041 Schulz.pdf'],
    ['le compte rendu de la réunion de juin', 'Compte rendu réunion juin.docx'],
    ['el currículum de Lucía', 'CV Lucía Romero.pdf'],
    ['il preventivo del tetto in Word', 'Preventivo tetto Bianchi.docx'],
    ['de offerte, maar niet die van De Vries', 'Offerte dak Jansen.pdf'],
    ['umowa najmu z Krakowa', 'Umowa najmu Kraków.pdf'],
    ['CV Mehmeta', 'CV Mehmet Kaya.pdf'],
    ['смета на ремонт в экселе', 'Смета ремонт офиса.xlsx'],
  ] as const)
    expect(found(ask)[0]?.name, ask).toBe(name);
  // Seen from 28 December 2026, the quarter runs from October to December. The offers for Krämer
  // are of October but aren't invoices, and the French invoice is of April, so two papers remain.
  const chosen = found('alle Rechnungen aus dem vierten Quartal').filter(({ p }) => p! >= 0.5);
  expect(chosen.map(({ name }) => name).toSorted()).toEqual([
    'Rechnung 1041 Schulz.pdf',
    'Rechnung 1043 Huber.pdf',
  ]);
  index.close();
});
