// Emil makes dishes, and is a client of the studio.
import type { SampleSource } from '../sample-source.ts';

/**
 * Named like the property it fills, so that the entries can use the shorthand; the kiln log sets a
 * folder of its own instead. Within one owner's folder each name must differ on every day, since
 * the library test compares owner, folder and name together over 400 days. A new entry here
 * therefore needs a name that can't meet another one once its placeholders, such as the {y} of the
 * price list, are filled in.
 */
const folder = 'Documents/Shop';

/**
 * In a PDF the text is read by `blocksOf`, where an empty line ends a table: without the one after
 * “Ready on”, the dates of the order would join its list of pieces. Amounts are summed column by
 * column, so the VAT row keeps an empty middle cell to put €210.90 under “Amount”. In the clay
 * invoice, 316.80, 118.40, 61.80, 24.00 and 98.99 make 619.99; change one and both the total row
 * and the `total` fact must follow. The kiln log is a txt, which `documentBytes` encodes as it
 * stands, so its dashes stay dashes.
 */
export const CERAMICS: readonly SampleSource[] = [
  {
    ref: 'price-list',
    name: 'Price list {y}.pdf',
    folder,
    day: '09-20',
    text: `
^ Haas Ceramics | Workshop and shop, Kiln Lane 3, 22763 Hamburg
# Price list from {f+1} on
Everything is thrown by hand, so no two pieces are alike. All of it may go into the dishwasher, and nothing of it into the oven.

: Piece | Size | Price
Espresso cup | 80 ml | €16
Cup with a handle | 250 ml | €24
Breakfast bowl | 14 cm | €28
Plate, small | 20 cm | €26
Plate, large | 27 cm | €38
Serving bowl | 30 cm | €74
Vase “Harbour” | 24 cm | €62

Six pieces of a kind cost as much as five and a half. Restaurants ask for their own list.

A broken piece of a set can be made again for as long as we have its glaze. The colour then differs a little, as it does between brothers.

_ Open Wednesday to Saturday, 11 to 18 · 040 66969 330`,
  },
  {
    ref: 'order-anker',
    name: 'Order {y}-118 Café Anker.pdf',
    folder,
    day: 47,
    facts: { total: '€1,320.90', 'due.date': '{d+42}', party: 'Café Anker' },
    text: `
^ Haas Ceramics | Workshop and shop, Kiln Lane 3, 22763 Hamburg
Café Anker
Harbour Street 7
20457 Hamburg

# Order {y}-118
Ordered on | {d}
Ready on | {d+42}

: Piece | Number | Amount
Cup with a handle, Cobalt | 24 | €528.00
Espresso cup, Cobalt | 18 | €264.00
Plate, small, Slip | 12 | €286.00
Two of them to try, at no cost | 2 | €0.00
Delivery by hand cart | 1 | €32.00
VAT 19 % | | €210.90
= Together | | €1,320.90

Half of it is paid with the order, the rest when the dishes stand on your shelf. Whatever cracks in the kiln we make again; the date may then move by a week.`,
  },
  {
    ref: 'website-text',
    name: 'Text for the new website.docx',
    folder,
    day: 19,
    text: `
# Text for the new website
Dear Ada, here is what I have so far. Please make it shorter, I can’t.

## Start
Dishes for every day. Made of four things: clay, water, fire, and a lot of time.

## Workshop
I am Emil. I learned to throw pots from my aunt, who threw most of hers away. The workshop stands in an old bakery; the kiln is where the oven was. On Thursdays you can look on, and on the first Saturday of the month you can try it yourself.

## Courses
An evening at the wheel costs €65, with clay and two pieces fired. Six people at most. Wear something that can get dirty.

## Finding us
Kiln Lane 3, through the yard, the blue door. The bell doesn’t work. Knock.

The photos come next week. Not the one with the cat, she wouldn’t want it.`,
  },
  {
    ref: 'invoice-clay',
    name: 'Invoice {y}-2207 Tonwerk Nord.pdf',
    folder,
    day: 70,
    facts: {
      'invoice.number': '{y}-2207',
      'invoice.date': '{d}',
      'due.date': '{d+14}',
      total: '€619.99',
      party: 'Tonwerk Nord',
    },
    text: `
^ Tonwerk Nord | Clay and glazes, Quarry Road 40, 24768 Rendsburg
Haas Ceramics
Kiln Lane 3
22763 Hamburg

# Invoice {y}-2207
Date | {d}
Payable until | {d+14}

: Item | Amount
Stoneware clay, white, 240 kg | €316.80
Stoneware clay, speckled, 80 kg | €118.40
Cobalt glaze, 5 kg | €61.80
Carried to the cellar | €24.00
VAT 19 % | €98.99
= Total | €619.99

The speckled clay shrinks a little more than the last one did: eleven percent in place of ten. Make a test before you throw a whole set.`,
  },
  {
    ref: 'kiln-log',
    name: 'Kiln log.txt',
    folder: 'Documents/Workshop',
    day: 6,
    text: `Kiln log, the last firings

{s-24}  1240 °C, 11 h   24 cups for Anker. Two cracked at the handle. Slower next time.
{s-17}  1240 °C, 13 h   The two again, and 12 plates. All good. Cobalt very blue at the back.
{s-10}  1060 °C, 8 h    Pieces of the Saturday course. One exploded: air in the foot of a hedgehog.
{s-3}  1240 °C, 13 h   Bowls, 31 of them, for Ada's window. Nobody knows yet what for.

To do
- new thermocouple, the old one lies by 15 degrees
- the door seal at the lower left
- ask the neighbour whether it really smells, or only to him

Never open it above 100 °C. I mean me.`,
  },
];
