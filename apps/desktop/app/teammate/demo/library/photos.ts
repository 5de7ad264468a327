// The photos of the sample people. The first line says what one sees, the others what can be read on it: what stands there comes
// from `scripts/demo-pictures/papers.ts`.
import type { SampleSource } from './sample-source.ts';

/**
 * A short form for one picture; `photos` below fills in the fields that follow from its number.
 * Taking the type of `day` from `SampleSource` keeps both forms allowed, a number or a month and
 * day. The third place is for what few pictures need, such as `facts` or `sensitive`.
 */
type Photo = readonly [day: SampleSource['day'], text: string, more?: Partial<SampleSource>];

/** By the number of their picture, as the camera counted them: a later one is newer. */
const ADAS: Readonly<Record<number, Photo>> = {
  1: [
    301,
    `a till receipt on a wooden table
KRÜGER PAINT & TOOLS, Fish Market 14, Hamburg
Wall paint matt 10 l 64.90
Roller 25 cm 9.50
Masking tape 2 x 3.80 7.60
TOTAL EUR 82.00
Exchange within 30 days`,
    { facts: { total: 'EUR 82.00', party: 'Krüger Paint & Tools' } },
  ],
  3: [
    290,
    `the electricity meter of the studio
048213.6 kWh
No. 4471 2093`,
  ],
  4: [
    262,
    `a parking ticket on a dashboard
Fish Market, Zone 4
Valid until 16:42
Paid €3.50`,
  ],
  5: [
    240,
    `a box of allergy tablets on a bathroom shelf
Cetirizine 10 mg
For hay fever. One tablet a day.
20 tablets`,
  ],
  7: [
    221,
    `a train ticket
Hamburg Hbf → København H
Departs 09:24, coach 12, seat 45, platform 7
Passenger Ada Lindqvist`,
  ],
  8: [
    205,
    `a business card
Marta Petersen
City events office
040 66969 214
Town Hall Market 1, Hamburg`,
    { facts: { phone: '040 66969 214', party: 'Marta Petersen' } },
  ],
  9: [
    180,
    `a handwritten recipe card in the kitchen
Cinnamon rolls
500 g flour, 250 ml milk, 75 g butter, 80 g sugar, 21 g yeast, cinnamon!
Knead, rest 1 hour, roll, cut.
200 °C, 12 min`,
  ],
  12: [
    151,
    `the type plate of the washing machine
Washing machine, 7 kg
Model WM 7340
Serial no. 40921 7715`,
  ],
  15: [
    118,
    `a notebook and a cup of coffee
Thursday
call Kaiser & Brandt
samples to Chiara
pay Nordlicht Print
buy oat milk!`,
  ],
  18: [
    96,
    `two tickets for the museum
Harbour Museum
2 adults, €18.00
Valid for one day, ships included`,
  ],
  19: [
    71,
    `a stack of books with a mug on top
Type and Paper
The Quiet Harbour
Bread at Home
Wayfinding`,
  ],
  20: [
    55,
    `a plant with its label
Pilea
Water every 7 days
No direct sun`,
  ],
  24: [
    41,
    `the thermostat in the hall
Heating, 21.5° inside`,
  ],
};

/**
 * The three lists share one row of numbers, and a number may stand in only one of them, because
 * `ref`, file name and picture are all made from it.
 */
const BENS: Readonly<Record<number, Photo>> = {
  2: [
    '03-26',
    `the whiteboard in the studio
Spring fair, 26 April, 10:00
24 stands
Poster ✓
Ferry sign → Ben
Rain plan: old customs hall`,
  ],
  6: [
    190,
    `a card with the Wi-Fi for guests
Guest Wi-Fi
Network: Harbour guests
Password: seagull-lamp-47`,
    { sensitive: ['secret'] },
  ],
  13: [
    160,
    `a bunch of keys with a tag
Cellar 2`,
  ],
  14: [
    120,
    `a parcel at the door
Harbour Studio
Harbour Street 7, 20457 Hamburg
Parcel no. 4417 2290 8815`,
  ],
  16: [
    96,
    `the bells at the front door
3 Conrad
2 Harbour Studio
1 Petersen
0 Café Anker`,
  ],
  21: [
    61,
    `the box of a light bulb
LED E27, 8 W
806 lm, 2700 K`,
  ],
  22: [
    33,
    `a floor plan on a desk
Harbour Street 7, second floor, 148 m²
Studio 82 m², Meeting 31 m², Kitchen 20 m², Store 15 m²`,
  ],
};

/**
 * These carry dates instead of ages, as they belong to fixed days in spring; the poster's 22 May,
 * 7 pm and free entry agree with `brief-book-evening` in projects.ts.
 */
const CHIARAS: Readonly<Record<number, Photo>> = {
  11: [
    '03-30',
    `a tin of paint
Sage 4021
Matt, 2.5 l`,
  ],
  17: [
    '04-20',
    `opening hours on the door of a café
Café Anker
Tue to Fri 8 – 18
Saturday 9 – 16
Sun, Mon closed
Coffee, cake, and the ferry in view`,
  ],
  23: [
    '05-12',
    `a poster on a wall
Book evening
22 May, 7 pm
Hall at the harbour. Entry free.`,
  ],
};

/**
 * The sofa receipt is written out because its `ref` and picture don't follow the numbered pattern.
 * IMG_5031 lies above the last numbered one, IMG_4988, and day 36 is newer than 41, so the order
 * holds.
 */
export const ADAS_PHOTOS: readonly SampleSource[] = [
  ...photos(ADAS),
  {
    ref: 'photo-receipt-couch',
    name: 'IMG_5031.jpg',
    folder: 'Pictures',
    day: 36,
    picture: 'receipt-couch.webp',
    text: `a receipt on the new sofa
NORD SOFA
Sofa "Lund", 3 seats, grey wool 1,290.00
Delivery 59.00
TOTAL EUR 1,349.00
Guarantee 5 years`,
  },
];

/**
 * Same here: IMG_5044 and day 12 come after IMG_4914 and day 33, the newest in the numbered list.
 */
export const BENS_PHOTOS: readonly SampleSource[] = [
  ...photos(BENS),
  {
    ref: 'photo-router',
    sensitive: ['card'],
    name: 'IMG_5044.jpg',
    folder: 'Pictures',
    day: 12,
    picture: 'router.webp',
    text: `the router in the store room, with its label
Wi-Fi name HARBOUR-STUDIO
Wi-Fi key 4827 1159 3306 7742`,
  },
];

/**
 * Numbers 11, 17 and 23 become IMG_4507, IMG_4729 and IMG_4951.
 */
export const CHIARAS_PHOTOS: readonly SampleSource[] = photos(CHIARAS);

/**
 * Called above its own place while the module loads, so it has to stay a hoisted function
 * declaration; the lists it is given must already be set by then.
 */
function photos(list: Readonly<Record<number, Photo>>): SampleSource[] {
  // Object keys arrive as strings, and whole numbers in rising order, however the list is written.
  // So `Number` is needed for the sum and `padStart` works directly: 1 gives photo-1, IMG_4137.jpg
  // and everyday-01.webp. `more` is spread last and wins over the fields before it; where it is
  // missing, spreading undefined adds nothing.
  return Object.entries(list).map(([number, [day, text, more]]) => ({
    ref: `photo-${number}`,
    name: `IMG_${4100 + 37 * Number(number)}.jpg`,
    folder: 'Pictures',
    day,
    text,
    picture: `everyday-${number.padStart(2, '0')}.webp`,
    ...more,
  }));
}
