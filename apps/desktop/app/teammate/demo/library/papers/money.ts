// What Ada keeps in a drawer: pay, taxes, insurance, the bank, her doctor, her passport.
import type { SampleSource } from '../sample-source.ts';

/**
 * The five entries on pay, tax, the bank and household insurance share this folder; a second
 * constant is needed because the array below also fills another one, so each entry spells
 * `folder:` out. Both payslips land here with the same name pattern, and only their `day` sets
 * them apart: 12 and 43 are 31 days apart, and since no month is longer than that, two such dates
 * can't fall in one month. Move them closer and the two names may become the same.
 */
const MONEY = 'Documents/Money';
/**
 * Passport, blood test, climbing hall and bicycle bill go here. They show both forms of `day`: a
 * number counts back, so 402 is older than 118, while a string such as '05-16' is a month and a
 * day, month first. The advice in the blood test follows from its own table: vitamin D at 22 is
 * under the normal 30, and ferritin at 19 is just above the lower end of 15. Change a result and
 * the sentences below it have to change too.
 */
const PERSONAL = 'Documents/Personal';

/**
 * What stands in `facts` is written a second time in `text`, in the same spelling, so change both
 * together; the passport also repeats its number and dates in the two lines at its foot. Totals
 * are typed, not computed. On the bank statement €1,812.40 plus the salary of €2,523.72 makes
 * €4,336.12, and the outgoing €2,030.76 leave €2,305.36. The tax letter takes €2,184.00 and
 * €7,461.00 from €46,200.00 to reach €36,555.00. Marks such as {d} or {m-1} have no dollar sign,
 * so JavaScript leaves them in the string as they are.
 */
export const MONEY_AND_PAPERS: readonly SampleSource[] = [
  {
    ref: 'payslip-last',
    sensitive: ['iban', 'salary'],
    name: 'Payslip {m-1}.pdf',
    folder: MONEY,
    day: 12,
    facts: { party: 'Ada Lindqvist' },
    text: payslip(),
  },
  {
    ref: 'payslip-before',
    sensitive: ['iban', 'salary'],
    name: 'Payslip {m-1}.pdf',
    folder: MONEY,
    day: 43,
    facts: { party: 'Ada Lindqvist' },
    text: payslip(),
  },
  {
    ref: 'tax-assessment',
    name: 'Income tax assessment {y-1}.pdf',
    folder: MONEY,
    day: '07-08',
    facts: { party: 'Ada Lindqvist' },
    text: `
^ Tax Office at the Harbour | Customs Square 1, 20457 Hamburg
Ada Lindqvist
Lindenallee 12
20259 Hamburg

> Hamburg, {d}

# Income tax assessment for {y-1}
Tax number | 42/118/03947

: | Amount
Salary | €46,200.00
Expenses for work | –€2,184.00
Insurance and pension | –€7,461.00
= Taxable income | €36,555.00

: | Amount
Income tax | €7,018.00
Already taken from your salary | –€7,494.36
= You get back | –€476.36

We send the amount to the account that you have named, within two weeks.

If you don’t agree, write to us within a month of this letter, and name your tax number. A letter that complains about taxes as such we keep, but don’t answer.`,
  },
  {
    ref: 'bank-statement',
    sensitive: ['bank-account', 'iban'],
    name: 'Statement {m-1}.pdf',
    folder: MONEY,
    day: 22,
    facts: {
      'bank.iban': 'DE49 2006 9999 0088 1204 73',
      'bank.account': '0088120473',
      party: 'Ada Lindqvist',
    },
    text: `
^ Elbe Savings Bank | Branch at the fish market
Ada Lindqvist
Lindenallee 12
20259 Hamburg

# Account statement {m-1}
Account number | 0088120473
IBAN | DE49 2006 9999 0088 1204 73

: Day | Amount
Balance on {f-1} | €1,812.40
Harbour Studio, salary | €2,523.72
Hansen & Daughters, rent | –€1,085.00
Möwe Energy, electricity | –€58.30
Kabel & Küste, mobile phone | –€18.90
Grocer at the corner, eleven times | –€342.16
Café Anker, don’t ask | –€87.40
Kranich climbing hall | –€39.00
Savings | –€400.00
= Balance on {l-1} | €2,305.36

Please look through the entries within six weeks. What isn’t yours, we take back.`,
  },
  {
    ref: 'household-insurance',
    name: 'Household insurance policy.pdf',
    folder: MONEY,
    day: '04-02',
    yearsBack: 3,
    facts: { 'policy.number': 'HM-7740-1926', total: '€96.20', party: 'Ada Lindqvist' },
    text: `
^ Hansa Mutual | Insurance for people at home
# Household insurance policy
Policy number | HM-7740-1926
Insured | Ada Lindqvist
Flat | Lindenallee 12, 20259 Hamburg, 61 m²
Begins | {f+1}

: What is covered | Up to
Fire, water, storm | €42,000
Burglary | €42,000
Bicycle, also at night | €1,500
Things on a journey | €4,200

: Each year | Amount
Household | €71.40
Bicycle | €24.80
= Together | €96.20

## When something has happened
Take photos before you clean up. Call 040 66969 820, at any hour. After a burglary, the police comes first.

The policy goes on by itself each year, unless one of us ends it three months before.`,
  },
  {
    ref: 'passport',
    sensitive: ['id-number'],
    name: 'Passport Ada Lindqvist.pdf',
    folder: PERSONAL,
    day: 402,
    facts: {
      'passport.number': 'L48271596',
      'expiry.date': '2 May 2031',
      'birth.date': '14 June 1991',
      party: 'Ada Lindqvist',
    },
    text: `
^ Passport | UTO
[portrait]
Type | P
Country code | UTO
Passport number | L48271596
Surname | Lindqvist
Given names | Ada Karin
Nationality | Utopian
Date of birth | 14 June 1991
Place of birth | Malmby
Sex | F
Date of issue | 3 May 2021
Date of expiry | 2 May 2031
Authority | Passport Office Malmby

P<UTOLINDQVIST<<ADA<KARIN<<<<<<<<<<<<<<<<<<<
L482715961UTO9106145F3105021<<<<<<<<<<<<<<00

~ Ada Lindqvist`,
  },
  {
    ref: 'blood-test',
    sensitive: ['medical'],
    name: 'Blood test {m}.pdf',
    folder: PERSONAL,
    day: 118,
    facts: { party: 'Ada Lindqvist' },
    text: `
^ Dr. Lena Vogt | Family doctor, Mill Lane 8, 20259 Hamburg
# Laboratory report
Patient | Ada Lindqvist
Date of birth | 14 June 1991
Taken on | {d-2}

: Test | Normal | Result
Haemoglobin | 12.0–15.5 g/dl | 13.4
White blood cells | 4.0–10.0 /nl | 6.1
Iron (ferritin) | 15–150 ng/ml | 19
Vitamin D | 30–60 ng/ml | 22
Cholesterol | below 200 mg/dl | 171
Blood sugar, fasting | 70–99 mg/dl | 86

## What it means
All is well. Your vitamin D is low, as everybody’s is here in the north: 1,000 units a day until April. Iron is at the lower end; eat lentils, and we look again in spring.

Hamburg, {d}
~ Lena Vogt`,
  },
  {
    ref: 'climbing-hall',
    name: 'Climbing hall membership.pdf',
    folder: PERSONAL,
    day: '10-01',
    facts: { 'member.number': 'KR-20418', total: '€39.00', party: 'Ada Lindqvist' },
    text: `
^ Kranich Climbing Hall | Dock 22, 20457 Hamburg
# Welcome to the hall
Member | Ada Lindqvist
Member number | KR-20418
Since | {d}
Each month | €39.00

You may climb whenever the hall is open: on weekdays from 10 to 23, at weekends from 9 to 21. Shoes are lent at the counter, ropes are ours.

## Rules that we mean
- Look at your partner’s knot, every time, also when you have known them for ten years.
- Nobody climbs above somebody else.
- Rings and earrings stay in the locker.

## Ending it
To the end of each month, by a line to us. If you break something, we stop the fee until you are well.`,
  },
  {
    ref: 'bicycle',
    name: 'Bicycle bill.pdf',
    folder: PERSONAL,
    day: '05-16',
    facts: { total: '€146.50', 'invoice.number': '3318', party: 'Ada Lindqvist' },
    text: `
^ Radhaus Repairs | Bicycles, since we could walk
# Bill 3318
For Ada Lindqvist, blue touring bicycle, frame number RH 88 1042 K.

: What we did | Amount
Chain and sprockets, new | €64.00
Brake pads, front and back | €22.50
Both wheels made straight | €36.00
Light cable, chewed by something | €9.00
Oil, air, a look at everything | €15.00
= Together, paid in cash | €146.50

The back tyre has a summer left in it, the front one two. Your saddle is too low; we have raised it by a finger. Come by if it squeaks, that costs nothing.

{d}, Radhaus Repairs`,
  },
];

/** Two months of the same pay. */
function payslip(): string {
  // Both payslip entries call this while the array above is being built, which works because a
  // function declaration is hoisted; a `const` arrow function in this place would throw at load.
  // The text names its month only through {m-1} and {l-1}, so one wording serves both. The
  // deductions add up to €1,326.28, and €3,850.00 less that is €2,523.72. That net pay is also the
  // salary on the bank statement, the IBAN is the one printed there, and the `salaries` and
  // `holidays` sheets in people.ts repeat the pay and the 8 days left.
  return `
^ Harbour Studio | Harbour Street 7, 20457 Hamburg
Ada Lindqvist
Lindenallee 12
20259 Hamburg

# Payslip {m-1}
Employee | Ada Lindqvist, No. 004
Tax class | I
Paid on | {l-1}

: | Amount
Gross salary | €3,850.00
Income tax | –€512.00
Health insurance | –€313.78
Pension insurance | –€358.05
Unemployment insurance | –€50.05
Care insurance | –€92.40
= Net salary | €2,523.72

To your account DE49 2006 9999 0088 1204 73.

Days of holidays left | 8
Hours more than agreed | 6.5

_ Questions? Dana Novak, Harbour Studio. Please keep this payslip.`;
}
