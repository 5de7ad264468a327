// Ada's own papers at home: the flat, the family, what is cooked and where one goes.
import type { SampleSource } from '../sample-source.ts';

/**
 * The bills here have to add up, because the library test sums the rows above each total: 870 +
 * 180 + 35 is the 1,085 of the flat, 50.24 + 10.88 the 61.12 of the electricity, and 1,290 + 59
 * the 1,349 of the sofa. The electricity table begins with “: | Amount”, whose empty first cell
 * keeps the heading above the amounts instead of above the items.
 */
const HOME = 'Documents/Home';
/**
 * One file here is a txt and one a docx, and they take different ways through `documentBytes`. The
 * recipe is encoded as it stands, so signs at the beginning of a line mean nothing in it. The
 * letter goes through `blocksOf` and `wordFile`, where each line becomes a paragraph of its own,
 * as “Love,” and the name below it do. A docx should keep to what `wordFile` writes: a letterhead
 * or signatures would leave no trace in the file.
 */
const FAMILY = 'Documents/Family';
/**
 * Both files here have a full date with its year as their `day`, and no placeholders in their
 * texts, so the trip reads the same whenever the library is made. The dates are written out and
 * have to agree by hand: the booking runs from Saturday, 8 March to Saturday, 15 March 2025, the
 * packing list names the same days, and seven nights at €135 are the €945.00 that, with 58 and 40,
 * make 1,043.
 */
const TRAVEL = 'Documents/Travel';

/**
 * Each fact must stand in the text of its file in one unbroken run; only upper and lower case may
 * differ. The lease can have an `address` because its text holds street and town on one line,
 * while the electricity bill puts them on two. `sensitive` must name just what `detectSensitive`
 * finds, so an IBAN added to a text needs its entry there, and one taken out must lose it.
 * Placeholders stand in facts and texts alike: the {d+1095} of the guarantee, three times 365,
 * occurs in both and has to be changed in both.
 */
export const AT_HOME: readonly SampleSource[] = [
  {
    ref: 'lease-flat',
    sensitive: ['iban'],
    name: 'Lease Lindenallee 12.pdf',
    folder: HOME,
    day: '02-20',
    yearsBack: 4,
    facts: { total: '€1,085.00', party: 'Ada Lindqvist', address: 'Lindenallee 12, 20259 Hamburg' },
    text: `
^ Hansen & Daughters | Houses since 1931
# Lease of a flat
between Hansen & Daughters (the landlord) and Ada Lindqvist (the tenant), for the flat on the third floor, right, of Lindenallee 12, 20259 Hamburg: two rooms, kitchen, bath, balcony, 61 square metres.

## 1. Beginning
The lease begins on {f+2}. It has no end; the tenant may end it with three months’ notice.

## 2. Rent
Rent | €870.00
Heating and water, in advance | €180.00
Cellar and bicycle store | €35.00
= Each month | €1,085.00

The rent is paid to IBAN DE47 2006 9999 0071 5039 24.

## 3. Living together
A cat is welcome. Music is played until ten. Whoever takes the last parcel up brings the others’ along.

Hamburg, {d}
~ S. Hansen, for the landlord | Ada Lindqvist`,
  },
  {
    ref: 'electricity-home',
    name: 'Electricity bill {m-1}.pdf',
    folder: HOME,
    day: 16,
    facts: { 'customer.number': '300 552 981', total: '€61.12', 'due.date': '{d+14}', party: 'Ada Lindqvist' },
    text: `
^ Möwe Energy | Customer service 040 66969 100
Ada Lindqvist
Lindenallee 12
20259 Hamburg

# Your electricity in {m-1}
Customer number | 300 552 981
Meter | 2280 6614
Bill of | {d}

: | Amount
158 kWh at €0.318 | €50.24
Basic price | €10.88
= To be paid until {d+14} | €61.12

That is eleven kilowatt hours more than the month before. Dark evenings, we suppose.

You can pay by bank transfer, naming your customer number, or let us take it from your account. If you would rather pay the same each month, tell us; we settle it once a year.

_ Möwe Energy · Dock 9, 20457 Hamburg`,
  },
  {
    ref: 'sofa-order',
    name: 'Order Nord Sofa.pdf',
    folder: HOME,
    day: 74,
    facts: { total: '€1,349.00', 'invoice.number': 'NS-55021', party: 'Ada Lindqvist' },
    text: `
^ Nord Sofa | Sofas for people who stay up late
Ada Lindqvist
Lindenallee 12
20259 Hamburg

# Your order NS-55021
Thank you! Your sofa will be built in the next weeks and comes on {d+35}, between nine and one.

: Item | Amount
Sofa “Lund”, 3 seats, grey wool | €1,290.00
Delivery to the third floor | €59.00
= Total, paid by card | €1,349.00

VAT of 19 % is included.

## Guarantee
Five years on frame and springs, two years on the cover. Keep this order; it is all that you need.

## Before we come
Measure the stairs. The sofa is 214 cm long, and its legs can be taken off. Two of us carry it up; a third hand at the door helps.`,
  },
  {
    ref: 'washing-machine',
    name: 'Washing machine guarantee.pdf',
    folder: HOME,
    day: '10-11',
    yearsBack: 1,
    facts: { 'expiry.date': '{d+1095}', party: 'Ada Lindqvist' },
    text: `
^ Waschwerk | Service 040 66969 712
# Guarantee for your washing machine
Model | WM 7340
Serial no. | 40921 7715
Bought on | {d}
Guarantee until | {d+1095}
Bought by | Ada Lindqvist, Lindenallee 12, 20259 Hamburg

## What we repair at no cost
Everything that breaks by itself: motor, pump, drum, door, electronics. We come to your home, mostly within three days.

## What we don’t
Coins in the pump, curtains with their hooks, and whatever happens in a move.

## If it doesn’t run
- Is the tap open?
- E18 on the display: clean the filter, at the bottom right. Put a towel in front of it first.
- E23: call us and have the serial number ready.`,
  },
  {
    ref: 'potato-soup',
    name: "Grandma's potato soup.txt",
    folder: FAMILY,
    day: 380,
    text: `Grandma's potato soup, for four, or for two and the next day

1 kg floury potatoes
2 carrots, 1 piece of celeriac, 1 leek
1 onion
1.2 l vegetable stock
150 ml cream
marjoram, nutmeg, salt
smoked tofu, or bacon for Papa

Cut everything small. Fry the onion in butter until it smells like Sunday, then the carrots and the celeriac for five minutes. Potatoes and stock in, lid on, twenty minutes. The leek only for the last five.

Take out three ladles, mash the rest, put the three ladles back. That's the trick.

Cream, marjoram, a little nutmeg. Taste it. More salt than you think.

It is better the next day. It is never there the next day.`,
  },
  {
    ref: 'letter-mum',
    name: 'Letter to Mum.docx',
    folder: FAMILY,
    day: 27,
    text: `
# Letter to Mum
Dear Mum,
you said that I never write, so here is a letter on real paper, once I have found the printer’s cable.

The sofa has come. It is grey, as you feared, and you will fall asleep on it like everybody else. Three people have tried it, and none has seen the end of a film.

At the studio we are making signs for the ferry. I stood at the landing for two mornings and counted lost people. One of them was Ben.

I have your recipe for the soup, but it doesn’t taste like yours. What do you leave out when you write it down?

I’ll come for your birthday and stay until Sunday. Please don’t clean the windows.

Love,
Ada`,
  },
  {
    ref: 'cabin-lofoten',
    name: 'Booking cabin Lofoten.pdf',
    folder: TRAVEL,
    day: '2025-01-22',
    facts: { 'booking.number': 'RB-7K2M4', total: '€1,043.00', party: 'Ada Lindqvist' },
    text: `
^ Reine Bay Cabins | Harbour road 18, Lofoten
# Your cabin is waiting
Booking number | RB-7K2M4
Booked by | Ada Lindqvist
Cabin | No. 6, red, on stilts, for four people
From | Saturday, 8 March 2025, from 3 pm
Until | Saturday, 15 March 2025, 11 am

: | Amount
Seven nights at €135 | €945.00
Bed linen for four | €58.00
Wood for the stove | €40.00
= Paid | €1,043.00

The key is in the box beside the door; we send you its code on the day before. The road may be closed after snow, so fill the tank before the last tunnel.

You can cancel until a week before. Bring warm socks, the floor is over the water.`,
  },
  {
    ref: 'packing-list',
    name: 'Packing list Lofoten.txt',
    folder: TRAVEL,
    day: '2025-03-05',
    text: `Lofoten, 8 to 15 March

Everybody
- wool socks, three pairs
- head torch
- thermos flask
- swimming things (Chiara says there is a sauna)
- passport, even if nobody looks at it

Me
- camera, two batteries, they die in the cold
- the book I didn't finish last time
- cards and the dice

Ben
- first aid kit
- car papers and the code of the cabin
- coffee. Enough coffee.

Dana
- spices, oil, the good knife
- speaker, quiet

Leave at home: the drone. There are eagles, and they don't like it.

Plants: Ms Petersen on the first floor waters them. Give her the key on Thursday and bring her something back.`,
  },
];
