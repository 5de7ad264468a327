// Chiara's projects: the Spring fair, the Book evening, the signs at the ferry.
import type { SampleSource } from '../sample-source.ts';

/**
 * Shared by shorthand, so the name `folder` matters as much as the value. The formats below differ
 * in how their `text` starts. The .md and .csv entries begin right behind the backtick, since
 * their first line is the heading or the column names; the .pdf, .docx and .xlsx entries begin
 * with a line break. In `printer-prices` a comma parts the columns, which is why remarks use
 * semicolons and the header says 2000 leaflets without a thousands comma: one comma more, and that
 * row would have six fields instead of five.
 */
const folder = 'Documents/Projects';

/**
 * These papers lean on each other and on other files. The printer's row in `printer-prices`,
 * 612.00 and 284.00, returns as the two items of `invoice-print` in office.ts, and that invoice's
 * total of 1094.80 is the printing line in `budget-fair`. The budget's spent column adds up to
 * 3086.70 against 3130.00 planned. Its 840.00 for signs is the price in `offer-fair`, where 1,900
 * + 840 + 760 makes €3,500. The day, hour and 24 stands in `notes-fair` are also on the whiteboard
 * photo in photos.ts, so change a date or a count everywhere.
 */
export const PROJECTS: readonly SampleSource[] = [
  {
    ref: 'brief-book-evening',
    name: 'Brief for the Book evening poster.pdf',
    folder,
    day: '03-28',
    text: `
^ Harbour Studio | Projects
# Poster for the Book evening
The Book evening takes place on 22 May, at seven, in the hall at the harbour. The poster hangs in shops and at the ferry from the end of April.

## What it says
Book evening. Three authors read, and the audience asks. Entry is free; the bar is open.

## How it looks
One large drawing of a reading lamp over water. Two colours, ink blue and lamp yellow. It has to work at A2 and as a picture on a phone.

## When
Two sketches | 4 April
Final drawing | 14 April
To the printer | 17 April`,
  },
  {
    ref: 'budget-fair',
    name: 'Budget Spring fair {y}.xlsx',
    folder,
    day: '05-04',
    text: `
: Item | Planned | Spent
Printing | 1100.00 | 1094.80
Signs | 840.00 | 790.00
Photographer | 450.00 | 450.00
Stand and lights | 620.00 | 655.50
Drinks for helpers | 120.00 | 96.40
= Total | 3130.00 | 3086.70

Printing | Nordlicht Print, invoice {y}-041, paid
Signs | Two of the twelve are still in the cellar and can be used again
Photographer | Half a day, pictures may be shown for five years
Stand and lights | The lights were rented for a day longer than planned
Drinks for helpers | Café Anker gave us the coffee`,
  },
  {
    ref: 'notes-fair',
    name: 'Meeting notes {s}.md',
    folder,
    day: '03-12',
    text: `# Spring fair, {s}

With Ada, Ben and Ms Petersen.

- The fair opens on 26 April at ten.
- The poster stays as it is; the ferry gets its own sign.
- Ben asks the printer for a price by Friday.
- Rain plan: the stands move into the old customs hall.
- 24 stands have said yes, three are waiting for their licence.
- Ms Petersen looks for somebody who plays the accordion. Not too loud.

Open: who opens the hall on the day before? The caretaker is away until the 28th, and the second key is with the fire brigade.

Next meeting: {s+14}, at the studio.`,
  },
  {
    ref: 'offer-fair',
    name: 'Offer for the Spring fair.docx',
    folder,
    day: '02-16',
    facts: { total: '€3,500', party: 'Harbour Studio' },
    text: `
# Offer for the Spring fair
Dear Ms Petersen,
thank you for asking us to design this year’s Spring fair. We offer the poster, the leaflet, the signs on the grounds and a small page with the programme.

## What it costs
Poster and leaflet | €1,900
Twelve signs | €840
The page | €760
= Together, without VAT | €3,500

## What happens when
You see first sketches two weeks after your yes, and everything is printed three weeks before the fair opens. Two rounds of changes are included; each further one is €180.

This offer holds until {d+30}.

Kind regards,
Chiara Rossi, Harbour Studio`,
  },
  {
    ref: 'printer-prices',
    name: 'Prices of printers {y}.csv',
    folder,
    day: '03-14',
    text: `Printer,400 posters A2,2000 leaflets,Days,Remark
Nordlicht Print,612.00,284.00,4,Recycled paper; brings it by bicycle
Druckhaus Altona,655.00,249.00,6,Cheaper from 5000 leaflets on
Elbe Offset,590.00,310.00,9,Only glossy paper; no delivery before April
Plakat & Co,702.00,265.00,3,Prints on Saturdays
Kopierladen Süd,745.00,238.00,2,Colours came out too dark last time
Wellenreiter Druck,628.00,291.00,5,Wants to be paid in advance
`,
  },
  {
    ref: 'ferry-signs',
    name: 'Signs for the ferry landing.docx',
    folder,
    day: 33,
    text: `
# Signs for the ferry landing
Whoever steps off the ferry should find the tram, the museum and a toilet without asking anybody.

## What we saw
We stood there on two mornings and counted. Of 140 people, 52 stopped at the top of the ramp and looked around. 19 of them went the wrong way. Nobody read the old board; it faces the water.

## What we propose
- One tall sign at the top of the ramp, with three words and three arrows.
- A line on the ground, from the ramp to the tram, in the yellow of the railings.
- The old board is turned around and becomes a map.

## Sizes
Tall sign | 60 × 280 cm, steel, both sides
Line | 90 metres, 12 cm wide, paint for roads
Map | 120 × 90 cm

The letters are 14 cm high, so that they can be read from the upper deck.`,
  },
  {
    ref: 'colours-haas',
    name: 'Colours and letters for Haas Ceramics.pdf',
    folder,
    day: 58,
    text: `
^ Harbour Studio | for Haas Ceramics
# Colours and letters
So that a card, a box and a shop window look as if they came from one hand.

: Colour | Print | Screen
Kiln | 0 / 62 / 85 / 18 | #B8501F
Slip | 4 / 6 / 12 / 0 | #F4EEDF
Cobalt | 92 / 70 / 8 / 22 | #14406E

## The mark
The mark is a bowl seen from above: a ring with a gap. It stands alone or left of the name, never above it. Around it stays free what is half as wide as the mark.

## Letters
Titles are set in a wide serif, everything else in a plain sans. Prices stand on the right and have no decimals.

## Please don’t
- put the mark on a photo of dishes,
- colour it in anything but Kiln or white,
- write the name in capitals.`,
  },
];
