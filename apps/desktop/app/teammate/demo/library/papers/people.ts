// Dana looks after the people of the studio.
import type { SampleSource } from '../sample-source.ts';

/**
 * All five entries use this by shorthand, contract and salary sheet included, so a new value moves
 * the whole set at once. Two of them, `contract-ada` and `salaries`, are marked `sensitive` as
 * 'salary' because gross pay stands in their text; an entry added here with somebody's pay needs
 * the same mark to be treated alike. The contract combines '09-01' with `yearsBack: 5`, as a month
 * and a day alone can't say that a paper is some years old.
 */
const folder = 'Documents/Team';

/**
 * The two sheets have to add up in both directions. Holidays: 118 days less 93 taken leaves 25,
 * which is also 8 + 5 + 9 + 3. Salaries: 15190.00 less 5213.63 is 9976.37, and each row does the
 * same, as 3850.00 − 1326.28 = 2523.72. That row matches the payslip in money.ts and the €3,850.00
 * in the contract, so a raise touches three files' worth of text unless all are changed together:
 * contract, sheet, payslip and bank statement. Cells of the salary sheet carry no currency sign
 * and no thousands comma.
 */
export const PEOPLE: readonly SampleSource[] = [
  {
    ref: 'holidays',
    name: 'Holidays {y}.xlsx',
    folder,
    day: 12,
    text: `
: Who | Days a year | Taken | Left
Ada Lindqvist | 30 | 22 | 8
Ben Okafor | 30 | 25 | 5
Chiara Rossi | 28 | 19 | 9
Dana Novak | 30 | 27 | 3
= Together | 118 | 93 | 25

The studio is closed | 24 December to 1 January
Bridge days | The Friday after Ascension Day
To be agreed | Whoever wants more than two weeks says so three months before
Left over | Days that are left go into the next year until 31 March`,
  },
  {
    ref: 'first-week',
    name: 'Your first week at the studio.docx',
    folder,
    day: 96,
    text: `
# Your first week at the studio
Welcome! Nobody expects anything of you this week but questions.

## Monday
Dana meets you at the door at half past nine. You get a key, a desk by the window, and lunch.

## Tuesday
Ben shows you where files are and how we name them: what it is, for whom, and the year. No “final_final2”.

## Wednesday
You go along with Chiara to a client. Listen, and write down three things that surprised you.

## Thursday
A first small task of your own. Ask whoever sits next to you.

## Friday
At four we have cake and show each other what went wrong this week. You may only listen.

## Good to know
- The coffee machine wants to be rinsed, not washed.
- On Fridays the heating goes down at five.
- If you are ill, a message to Dana before ten is enough.`,
  },
  {
    ref: 'travel-rules',
    name: 'Travelling for the studio.docx',
    folder,
    day: 210,
    text: `
# Travelling for the studio
Take the train whenever it takes less than seven hours. You may work on it, sleep on it, or look out of the window.

## What the studio pays
: What | Up to
Train, second class | the whole ticket
A night in a hotel | €130
Meals, for a whole day | €28
Meals, for the day of leaving and of coming back | €14

## What we need from you
Keep each receipt and take a photo of it on the same day. Send Dana all of them together within two weeks, with one line that says for which client you went.

## By car
Only with things that can’t be carried. The studio pays €0.30 for each kilometre, and parking.

## If something goes wrong
Miss a train because of a client, and the new ticket is on us. Miss it because of breakfast, and it’s on you.`,
  },
  {
    ref: 'contract-ada',
    sensitive: ['salary'],
    name: 'Employment contract Ada Lindqvist.pdf',
    folder,
    day: '09-01',
    yearsBack: 5,
    facts: { party: 'Ada Lindqvist' },
    text: `
^ Harbour Studio | Harbour Street 7, 20457 Hamburg
# Employment contract
between Harbour Studio and Ada Lindqvist, Lindenallee 12, 20259 Hamburg.

## 1. Work
Ada Lindqvist begins on {f+1} as a designer. She works at the studio and, on two days a week, wherever she likes.

## 2. Hours and holidays
36 hours a week, 30 days of holidays a year.

## 3. Salary
The gross salary is €3,850.00 a month, paid on the last working day. In November there is half a salary more.

## 4. Notice
Either side may end the contract with three months’ notice to the end of a month.

Hamburg, {d}
~ Ben Okafor, for the studio | Ada Lindqvist`,
  },
  {
    ref: 'salaries',
    name: 'Salaries {m-1}.xlsx',
    folder,
    day: 13,
    sensitive: ['salary'],
    text: `
: Employee | Gross salary | Deductions | Net salary
Ada Lindqvist | 3850.00 | 1326.28 | 2523.72
Ben Okafor | 4200.00 | 1489.40 | 2710.60
Chiara Rossi | 3640.00 | 1231.05 | 2408.95
Dana Novak | 3500.00 | 1166.90 | 2333.10
= Together | 15190.00 | 5213.63 | 9976.37

Paid on | {l-1}
Checked by | Dana Novak, and once more by Harbour & Holt
Next month | Chiara works four days from the first on; her salary changes`,
  },
];
