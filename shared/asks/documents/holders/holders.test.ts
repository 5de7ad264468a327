/*
 * Checks how names are recognised in questions, running text and cards, how they are compared with
 * an owner's, and how a file name is shortened for speech. Lists of names are joined before they
 * are compared, so a row fixes the order of the words too. Null or undefined stands for a refused
 * input, an empty string for a list in which nobody was found.
 */
import { expect, test } from 'vitest';
import { askedNames } from './asked-names.ts';
import { cardHolder, cardName0 } from './card-holder.ts';
import { inlineHolders } from './inline-holders.ts';
import { sameName, whoseDoc } from './owner.ts';
import { personTokens } from './person-tokens.ts';
import { speakName } from './speak-name.ts';

test.each([
  ["What's Anna's number", 'anna'],
  ['find Anna’s passport', 'anna'],
  ["Anna's passport", ''],
  ['the passport of my son Minh', 'minh'],
  ['Son Minh', ''],
  ["where is linh's visa and my wife lan", 'linh lan'],
  ["find the Bank's letter", ''],
])('"%s" asks about "%s"', (question, names) => {
  expect(askedNames(question, new Set(['linh', 'lan'])).join(' ')).toBe(names);
});

test.each([
  ['Dr. Anna O’Neil - copy', "anna o'neil"],
  ['NGUYỄN VĂN ANH', 'nguyen van anh'],
  ['Smith, John', 'smith john'],
  ['Anna 2', null],
  ['a@b', null],
  ['Acme Bank', null],
  ['a b c d e f', null],
])('"%s" is the person "%s"', (raw, name) => {
  expect(personTokens(raw)?.join(' ') ?? null).toBe(name);
});

// A tight slash puts the family first, so "NGUYEN/VAN AN" is turned round; with spaces around it
// the value isn't split, and personTokens refuses the slash.
test.each([
  ['NGUYEN/VAN AN', 'van an nguyen'],
  ['阮/NGUYEN VAN AN', 'nguyen van an'],
  ['NGUYEN / VAN AN', null],
])('the card value "%s" is "%s"', (raw, name) => {
  expect(cardName0(raw)?.join(' ') ?? null).toBe(name);
});

test.each([
  ['This certifies that Dr. Anna Maria Lee has passed', 'Dr. Anna Maria Lee'],
  ['Patient Anna Lee, born 1990', 'Anna Lee'],
  ['Patient: Anna Lee', ''],
  ['the patient Anna Lee', ''],
  ['Holder Anna', ''],
])('"%s" names "%s"', (line, names) => {
  expect(inlineHolders(line).join(' | ')).toBe(names);
});

// The first row counts as a numbered card by its four numbered lines, where three are needed, and
// the date in field 3. In the last, "HO" is passed over as a label, so the given name finds no
// family and no holder comes back.
test.each([
  ['1. SMITH\n2. JOHN PAUL\n3. 12.05.1990\n4a. 01.01.2020', 'john paul smith'],
  ['Surname / Nom\nERIKSSON\nGiven names\nANNA MARIA', 'anna maria eriksson'],
  ['Họ và tên: Nguyễn Văn An', 'nguyen van an'],
  ['Surname HO\nGiven names VAN AN', 'van an ho'],
  ['Name: LEE\nFirst name: ANNA', 'anna lee'],
  ['Name of street: Main', ''],
  ['HO CHI MINH CITY\nGiven name\nANNA', ''],
])('the card "%s" is of "%s"', (text, holder) => {
  expect(cardHolder(text.split('\n')).map((name) => name.join(' '))).toEqual(holder ? [holder] : []);
});

test.each([
  ['j smith', 'john smith', 'maybe'],
  ['john smith', 'john paul smith', 'yes'],
  ['john smith', 'jon smith', 'maybe'],
  ['anna smith', 'john smith', 'no'],
  ['smith', 'john smith', 'maybe'],
])('"%s" and the owner "%s": %s', (holder, owner, match) => {
  expect(sameName(holder.split(' '), owner.split(' '))).toBe(match);
});

test("a paper is somebody else's only where no name of the owner could be meant", () => {
  const smith = [['john', 'smith']];
  expect(whoseDoc(smith, ['Mr John Smith'])).toBe('mine');
  expect(whoseDoc(smith, ['Anna Lee'])).toBe('other');
  expect(whoseDoc([['j', 'smith']], ['John Smith'])).toBe('unknown');
  // An owner of one word is dropped before the comparison, which leaves nothing to compare with.
  expect(whoseDoc(smith, ['John'])).toBe('unknown');
  expect(whoseDoc([], ['John Smith'])).toBe('unknown');
});

// The screenshot loses its time, "at" and date from the end until only a camera word is left. The
// last name has 49 characters, over the limit of 40.
test.each([
  ['2024-03_Lease_Agreement_FINAL_v2.pdf', 'Lease Agreement'],
  ['March my report.docx', 'report'],
  ['2023-05-01.pdf', undefined],
  ['IMG_2041.JPG', undefined],
  ['Screenshot 2024-01-01 at 10.22.33.png', undefined],
  ['a1b2c3d4e5f6a7b8.pdf', undefined],
  ['W-9.pdf', 'W-9'],
  ['請求書.pdf', '請求書'],
  [`${'very '.repeat(9)}long.txt`, undefined],
])('%s is called "%s"', (file, name) => {
  expect(speakName(file)).toBe(name);
});
