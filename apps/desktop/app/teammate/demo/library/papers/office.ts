// Ben's papers of the office: what comes in by post, and who has which key.
import type { SampleSource } from '../sample-source.ts';

/**
 * The entries below take this in by shorthand, so the constant has to keep the name `folder`,
 * which is the property name they need. How a `text` begins depends on the kind of paper: the PDFs
 * open with a line break after the backtick, while 'keys', a plain .txt, starts at once, because a
 * break there would be an empty first line of the file. In `board-deck` a line of three dashes
 * parts the pages, so it can't be used as decoration; the last page holds a heading and four
 * labels, without values.
 */
const folder = 'Documents/Office';

/**
 * Sums are typed by hand and have to be kept right by hand. The print invoice: 612 + 284 + 24 =
 * 920, 19 % of that is 174.80, together €1,094.80. The electricity bill: 4,316 × 0.312 = 1,346.59,
 * plus 131.87, less 12 × 107.67 = 1,292.04, leaves €186.42. Due dates stand in `facts` and in
 * `text` with the same mark, {d+30} or {d+14}, and must move together. `year-in-figures` and
 * `board-deck` tell the same story a day apart: eleven projects in spring, six new clients,
 * printing down nine percent.
 */
export const OFFICE: readonly SampleSource[] = [
  {
    ref: 'invoice-print',
    name: 'Invoice {y}-041 Nordlicht Print.pdf',
    folder,
    day: '03-18',
    facts: {
      'invoice.number': '{y}-041',
      'invoice.date': '{d}',
      'due.date': '{d+30}',
      total: '€1,094.80',
      party: 'Nordlicht Print',
    },
    text: `
^ Nordlicht Print | Speicherstrasse 19, 20457 Hamburg
Harbour Studio
Harbour Street 7
20457 Hamburg

# Invoice {y}-041
Date | {d}
Payable until | {d+30}

: Item | Amount
400 posters “Spring fair”, A2, recycled paper | €612.00
2,000 leaflets, folded once | €284.00
Delivery | €24.00
VAT 19 % | €174.80
= Total | €1,094.80

Please name the number of the invoice when you pay. What is left of the recycled paper stays in our store for your next order.

Thank you for printing with us.

_ Nordlicht Print GmbH · Commercial register Hamburg, HRB 97 114`,
  },
  {
    ref: 'liability-insurance',
    sensitive: ['insurance'],
    name: 'Liability insurance certificate {y}.pdf',
    folder,
    day: '01-09',
    facts: { 'policy.number': 'HM-2231-8804', 'expiry.date': '31 December {y}', party: 'Harbour Studio' },
    text: `
^ Hansa Mutual | Policies for small firms
# Certificate of insurance {y}
Harbour Studio is insured against claims of third parties from 1 January to 31 December {y}.

Policy number | HM-2231-8804
Insured | Harbour Studio, Harbour Street 7, 20457 Hamburg

: What is covered | Up to
Injuries and damage to property | €5,000,000
Rented rooms | €1,000,000
Lost keys | €50,000

Events with up to 300 guests are included. Larger ones need a word to us two weeks before they open.

This certificate may be shown to landlords and organisers.

Hamburg, {d}
~ J. Petri, Hansa Mutual`,
  },
  {
    ref: 'electricity-studio',
    name: 'Electricity bill studio {y-1}.pdf',
    folder,
    day: '02-04',
    facts: {
      'customer.number': '300 418 227',
      total: '€186.42',
      'due.date': '{d+14}',
      party: 'Harbour Studio',
    },
    text: `
^ Möwe Energy | Customer service 040 66969 100
Harbour Studio
Harbour Street 7
20457 Hamburg

# Your electricity in {y-1}
Customer number | 300 418 227
Meter | 4471 2093
Read on 31 December {y-1} | 47,420 kWh

: | Amount
4,316 kWh at €0.312 | €1,346.59
Basic price, twelve months | €131.87
Paid in advance, twelve times €107.67 | –€1,292.04
= To be paid until {d+14} | €186.42

You used six percent less than the year before. From next month on, you pay €112.00 a month in advance.

We take the amount from the account that you have named. Please tell us within two weeks if the reading of the meter is wrong; a photo of it is enough.`,
  },
  {
    ref: 'internet-studio',
    name: 'Internet contract studio.pdf',
    folder,
    day: '06-02',
    yearsBack: 2,
    facts: {
      'customer.number': 'KK-70412',
      phone: '040 66969 555',
      total: '€54.90',
      party: 'Harbour Studio',
    },
    text: `
^ Kabel & Küste | Wharf 4, 20459 Hamburg
# Your contract
Thank you for choosing us, Harbour Studio. This is what we have agreed on {d}.

Customer number | KK-70412
Connection | Harbour Street 7, second floor, store room
Speed | 500 Mbit/s down, 250 Mbit/s up
Runs for | 24 months, then from month to month

: Each month | Amount
Business line 500 | €49.90
Fixed address | €5.00
= Together | €54.90

The router is ours and goes back when the contract ends. Its key stands on the label below it.

If the line is down, call 040 66969 555. On working days somebody comes within eight hours; for each further day you pay nothing.`,
  },
  {
    ref: 'keys',
    name: 'Who has keys.txt',
    folder,
    day: 41,
    text: `Keys of the studio, Harbour Street 7

Front door and office: Ada, Ben, Dana
Front door only: Chiara
Store room in the cellar: Ben; the second one hangs in the kitchen

The cleaners come on Tuesdays and Fridays after six.

Lost one? Tell Ben the same day. The insurance pays for a new lock, but only if it hears of it within a week. Spare keys are with Ms Conrad on the third floor, who is at home most evenings. She doesn't like to be rung after nine.

The gate of the yard has a remote control. It lies in the drawer below the printer and needs a new battery every spring.`,
  },
  {
    ref: 'year-in-figures',
    name: 'The year in figures {y}.pdf',
    folder,
    day: '06-11',
    text: `
^ Harbour Studio | Harbour Street 7, 20457 Hamburg
# The first half of {y} in figures
For the meeting of the partners on {d}.

: Quarter | Projects | Revenue | Costs
Last summer | 7 | €61,400 | €48,900
Last autumn | 9 | €74,250 | €52,300
Winter | 6 | €58,700 | €49,100
Spring | 11 | €88,150 | €57,800

## What went well
- The Spring fair brought six new clients, among them Haas Ceramics.
- Printing costs fell by nine percent since we compare three printers.

## What we decide today
- Four more desks on the second floor, or a smaller office?
- Who looks after the website of the studio from July on?
- A day a month for work that nobody has ordered. Chiara has a list.`,
  },
  {
    ref: 'board-deck',
    name: 'Slides for the partners.pdf',
    folder,
    day: '06-10',
    // Its pages are drawn by `mockDeckPdf`.
    text: `
What we did
and what we do next
Harbour Studio, board meeting in June
---
Highlights
Eleven projects delivered, two of them ahead of time
The Spring fair brought six new clients
Printing costs fell by nine percent
The second floor is ready for four more desks
---
Posters printed, in thousands
Q1
Q2
Q3
Q4`,
  },
  {
    ref: 'logo',
    name: 'Logo Harbour Studio.pdf',
    folder,
    day: 320,
    text: `
^ Harbour Studio | Harbour Street 7, 20457 Hamburg
# Our logo

[logo]

## How it is used
The door stands left of the name, as high as its capital letters are twice. Around it stays free what the door is wide.

Green | #145E47
White | #FFFFFF

On photos it is white. Where there is only one colour, it is black. It is never turned, never outlined, and nobody walks through it: Ben has tried, for the film.

Larger files, for printing on doors, are with Chiara.`,
  },
];
