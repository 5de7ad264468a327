// Ada's work for the studio's clients.
import type { SampleSource } from '../sample-source.ts';

/**
 * The default place for the entries below, not a rule for all of them: `ideas` sets `folder:
 * 'Desktop'` itself, while the rest use the shorthand. In `contacts-fair` the comma parts four
 * columns, so remarks are divided by semicolons, as in "Decides; call before eleven". The phone
 * number in its `facts` is that of the first row alone, and the business card among the photos
 * shows the same one. The voice memo has no markup: its `text` is simply the words that are
 * spoken, in one line.
 */
const folder = 'Documents/Work';

/**
 * In `offer-haas` each row is its days times €640: 1.5 days make €960, 3 make €1,920, 2 make
 * €1,280 and half a day €320, together 7 days and €4,480.00. `invoice-haas` bills €960.00 and
 * €1,280.00, so €2,240.00, and 19 % VAT of €425.60 brings it to €2,665.60. The offer is without
 * VAT, so the two totals can't be compared directly. The lease adds €85.00 and €10.00 to the
 * €95.00 in its `facts`. `minutes-team` uses {d} in its title but {s} in its name and, with
 * offsets, for its deadlines.
 */
export const WORK: readonly SampleSource[] = [
  {
    ref: 'offer-haas',
    name: 'Offer website Haas Ceramics.pdf',
    folder,
    day: 66,
    facts: { total: '€4,480.00', party: 'Haas Ceramics' },
    text: `
^ Harbour Studio | Harbour Street 7, 20457 Hamburg
Haas Ceramics
Emil Haas
Kiln Lane 3, 22763 Hamburg

> Hamburg, {d}

# Offer: a website for the workshop
Dear Emil, this is what we talked about over your very good coffee.

: What | Days | Amount
Structure and texts, together with you | 1.5 | €960.00
Design of five pages | 3 | €1,920.00
Building them, for phones too | 2 | €1,280.00
Photos of 30 pieces, with Chiara | 0.5 | €320.00
= Together, without VAT | 7 | €4,480.00

A first look comes three weeks after your yes. Two rounds of changes are included.

The texts and pictures are yours afterwards, and so is the key to the website. This offer holds until {d+45}.

~ Ada Lindqvist, Harbour Studio`,
  },
  {
    ref: 'invoice-haas',
    name: 'Invoice {y}-017 Haas Ceramics.pdf',
    folder,
    day: 24,
    facts: {
      'invoice.number': '{y}-017',
      'invoice.date': '{d}',
      'due.date': '{d+21}',
      total: '€2,665.60',
      party: 'Haas Ceramics',
    },
    text: `
^ Harbour Studio | Harbour Street 7, 20457 Hamburg
Haas Ceramics
Kiln Lane 3
22763 Hamburg

# Invoice {y}-017
Date | {d}
Payable until | {d+21}

For the first half of your website, as offered.

: Item | Amount
Structure and texts | €960.00
Design, first three pages | €1,280.00
VAT 19 % | €425.60
= Total | €2,665.60

The second half follows when the pages are online. Thank you for the bowl; it has found its place beside the coffee machine.

_ Harbour Studio · Ben Okafor, Ada Lindqvist · Commercial register Hamburg, HRB 121 630`,
  },
  {
    ref: 'lease-cellar',
    name: 'Lease cellar 2, signed.pdf',
    folder,
    day: 30,
    facts: { total: '€95.00', party: 'Harbour Studio' },
    text: `
^ Kaiser & Brandt Properties | Harbour Street 2, 20457 Hamburg
# Lease of a store room
between Kaiser & Brandt Properties (the landlord) and Harbour Studio (the tenant), for the room “Cellar 2” in Harbour Street 7, 17 square metres.

## 1. Term
The lease begins on {f+1} and goes on from year to year. Either side may end it with three months’ notice.

## 2. Rent
Monthly rent | €85.00
Light and ventilation | €10.00
= Together, due on the third working day | €95.00

## 3. Use
Paper, signs and tools may be kept there, paint only in closed tins. The room stays dry; if it doesn’t, the landlord pays for what was spoiled.

## 4. Keys
There are two. A third one is made by the landlord alone.

Hamburg, {d}
~ M. Brandt, for the landlord | Ada Lindqvist, for the tenant`,
  },
  {
    ref: 'minutes-team',
    name: 'Minutes team meeting {s}.docx',
    folder,
    day: 9,
    text: `
# Minutes, team meeting of {d}
There: Ada, Ben, Chiara, Dana. Written by Ada.

## Ferry signs
The port has said yes to the tall sign. Chiara orders the steel; Ben asks who may paint on the ground.

## Haas Ceramics
Emil has sent his texts. Ada makes them shorter and shows the first pages on {s+7}.

## The fourth desk by the window
It is cold there. Ben calls Kaiser & Brandt about the seal of the window, again.

## Who does what
: What | Who | Until
Order the steel | Chiara | {s+2}
Ask about the paint | Ben | {s+5}
Shorten the texts | Ada | {s+6}
Holidays around New Year | Dana | {s+1}

Next time we meet at ten, not at nine. Nobody was against it.`,
  },
  {
    ref: 'contacts-fair',
    name: 'Contacts Spring fair.csv',
    folder,
    day: '04-08',
    facts: { phone: '040 66969 214', party: 'Marta Petersen' },
    text: `Name,What,Phone,Remark
Marta Petersen,City events office,040 66969 214,Decides; call before eleven
Jonas Kruse,Caretaker of the customs hall,040 66969 381,Away until the 28th
Café Anker,Coffee for the helpers,040 66969 402,Pays with stickers
Lotte Behn,Accordion,040 66969 455,Not too loud
Nordlicht Print,Posters and leaflets,040 66969 118,Ask for Yasmin
Harbour fire brigade,Second key of the hall,040 66969 112,Not for emergencies
Möwe Energy,Power for 24 stands,040 66969 100,Customer number 300 418 227
Tilda Marx,Photographer,040 66969 517,Half a day; likes shade
`,
  },
  {
    ref: 'ideas',
    name: 'Ideas for the shop window.md',
    folder: 'Desktop',
    day: 4,
    text: `# Shop window, January

Emil's bowls, but how?

- 31 bowls, one for each day, and each morning one is turned over. What is under it? A word. At the end of the month it is a sentence.
- All in a row, from the worst one he ever made to the best. He would have to agree which is which.
- Only one cup, on a very long table. Needs a long table.
- A film of the wheel, slowed down, on the wall behind. Ask Ben about the projector.

Chiara likes the first one. So do I. Who turns the bowls on Sundays?

The window is 3.20 m wide and 1.10 m deep, and the sun comes in from eleven on. Nothing made of wax.

To do: ask Emil for 31 bowls that may fade a little.`,
  },
  {
    ref: 'voice-memo',
    name: 'Voice memo Ben.m4a',
    folder,
    day: '04-02',
    text: `Hi Ada, it's Ben. The printer can do the four hundred posters by the seventeenth of April. Please tell Ms Petersen that the ferry gets its own sign. And bring the key of the cellar on Thursday. Thanks!`,
  },
];
