// Ben's leases: the rooms of the studio, and what belongs to them.
import type { SampleSource } from '../sample-source.ts';

/**
 * Shared by all the entries below through the property shorthand, so their names alone must keep
 * them apart. The two leases of the same address differ by the word “signed” as well as by their
 * year, and would stay distinct even if both years were the same. The library test also pins the
 * name of the signed one, which depends on its `day` and `yearsBack`: at the end of 2026 it has to
 * say 2024.
 */
const folder = 'Documents/Leases';

/**
 * The papers refer to each other, and no test compares them. Three monthly rents of €2,180.00 are
 * the deposit of €6,540.00 in the signed lease, which is also the balance of the deposit account.
 * The areas on the floor plan, 82, 31, 20 and 15, come to the 148 square metres that the lease
 * names, but without a total row nothing checks them. Rows need no line of column names: a `|` is
 * enough, so it can't be used in running text. `[floor-plan]` must stand alone on its line to be
 * read as a drawing.
 */
export const LEASES: readonly SampleSource[] = [
  {
    ref: 'lease-signed',
    name: 'Lease Harbour Street 7, signed {y}.pdf',
    folder,
    day: '05-03',
    yearsBack: 2,
    facts: { total: '€2,490.00', 'expiry.date': '{l+60}', party: 'Harbour Studio' },
    text: `
^ Kaiser & Brandt Properties | Harbour Street 2, 20457 Hamburg
# Lease agreement
between Kaiser & Brandt Properties (the landlord) and Harbour Studio (the tenant), for the office on the second floor of Harbour Street 7, 148 square metres.

## 1. Term
The lease begins on {f+1} and runs for five years, until {l+60}. The tenant may extend it once by three years, in writing, six months before it ends.

## 2. Rent
Monthly rent | €2,180.00
Heating and services, in advance | €310.00
= Together, due on the third working day | €2,490.00

## 3. Deposit
The deposit is three monthly rents, €6,540.00, and is returned within six months after the lease has ended.

## 4. Use and alterations
The rooms serve as a design studio. Partition walls may be moved with the landlord’s consent, and are put back at the end if the landlord asks for it.

Hamburg, {d}
~ M. Brandt, for the landlord | Ben Okafor, for the tenant`,
  },
  {
    ref: 'lease-old',
    name: 'Lease Harbour Street 7, {y}.pdf',
    folder,
    day: '05-14',
    yearsBack: 7,
    facts: { total: '€1,425.00', 'expiry.date': '{l+60}', party: 'Harbour Studio' },
    text: `
^ Kaiser & Brandt Properties | Harbour Street 2, 20457 Hamburg
# Lease agreement
between Kaiser & Brandt Properties (the landlord) and Harbour Studio (the tenant), for the office on the first floor of Harbour Street 7, 92 square metres.

## 1. Term
The lease begins on {f+1} and ends on {l+60}.

## 2. Rent
Monthly rent | €1,240.00
Heating and services, in advance | €185.00
= Together | €1,425.00

## 3. Handing back
The tenant hands the rooms back swept clean, with all keys. Holes in the walls may stay if they are filled.

Hamburg, {d}
~ M. Brandt, for the landlord | Ada Lindqvist, for the tenant`,
  },
  {
    ref: 'deposit-account',
    sensitive: ['iban'],
    name: 'Lease deposit account.pdf',
    folder,
    day: '05-31',
    yearsBack: 2,
    facts: { 'bank.iban': 'DE89 3704 0044 0532 0130 00', party: 'Harbour Studio' },
    text: `
^ Elbe Savings Bank | Branch at the fish market
Harbour Studio
Harbour Street 7
20457 Hamburg

> Hamburg, {d}

# Confirmation of a lease deposit
We confirm that the deposit for the lease of Harbour Street 7 lies in an account in the name of Harbour Studio.

IBAN | DE89 3704 0044 0532 0130 00
Balance on {d} | €6,540.00
Interest | 0.75 % a year, added on 31 December
Pledged to | Kaiser & Brandt Properties

Withdrawals need the landlord’s consent. When the lease ends, the landlord tells us in writing how much may be paid out; we then close the account within two weeks and send the rest, with its interest, to the account from which it came.

_ This letter was made by a computer and is valid without a signature.`,
  },
  {
    ref: 'parking',
    name: 'Parking agreement {y+1}.pdf',
    folder,
    day: '12-12',
    yearsBack: 3,
    facts: { total: '€165.00', party: 'Harbour Studio' },
    text: `
^ Kaiser & Brandt Properties | Harbour Street 2, 20457 Hamburg
# Parking agreement
Harbour Studio rents the parking spaces 11 and 12 in the yard of Harbour Street 7 from {f+1}.

Space 11, with a charging point | €95.00
Space 12 | €70.00
= Each month | €165.00

The yard is closed between eleven at night and six in the morning; the remote control opens the gate at any time. What is charged at space 11 is read from its own meter and paid once a year.

Either side may end the agreement with a month’s notice.

Hamburg, {d}
~ M. Brandt, for the landlord | Ben Okafor, for the tenant`,
  },
  {
    ref: 'floor-plan',
    name: 'Floor plan, second floor.pdf',
    folder,
    day: '05-06',
    yearsBack: 2,
    text: `
^ Kaiser & Brandt Properties | Harbour Street 2, 20457 Hamburg
# Harbour Street 7, second floor
148 square metres, measured on {d}. Windows to the north, west and east.

[floor-plan]

: Room | Sockets | Network | Area
Studio | 18 | 9 | 82 m²
Meeting | 8 | 2 | 31 m²
Kitchen | 7 | 1 | 20 m²
Store | 2 | 0 | 15 m²

The wall between the studio and the meeting room carries nothing and may be moved. The one beside the kitchen holds the water pipes and stays.`,
  },
];
