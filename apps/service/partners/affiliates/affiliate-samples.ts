// Affiliates to begin with: Chiara's flower school has brought people for half a year, with payouts in every status; Ben's small
// company wants to distribute the program. A few people have signed up whom nobody has brought yet.
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { PayoutStatus } from '#shared/service/partners/affiliates.ts';
import type { StoredFiles } from '../stored-files.ts';
import type { AffiliateSamples, KeptPayout, KeptSignUp } from './affiliate-records.ts';

const DAY_MS = 86_400_000;
/**
 * Written in capitals because `partnerOfCode` turns what it looks for into capitals before
 * comparing.
 */
const CODE = 'FIORI-3F9A';

/** Undefined where affiliates are kept already. */
export async function affiliateSamples(
  folder: string,
  files: StoredFiles,
): Promise<AffiliateSamples | undefined> {
  // The file in which `AffiliateRecords` keeps the partners. It alone decides for all four lists:
  // once it is there, none of them gets samples.
  if (existsSync(join(folder, 'affiliates.json'))) return undefined;
  // Keeps the file under the applicant's id, since `readApplication` looks a license up by person
  // and key.
  const license = async (owner: string, name: string) => {
    const bytes = await readFile(join(import.meta.dirname, 'sample', name));
    return files.keep({ id: owner }, name, 'application/pdf', bytes);
  };
  const florist = await license('chiara', 'licence-fiori-rossi.pdf');
  const films = await license('ben', 'licence-harbour-films.pdf');
  // Spread into both the application and the partner, so that the two agree. Each adds its own
  // `id` and `status`.
  const chiara = {
    type: 'ORGANIZATION' as const,
    programKind: 'AFFILIATE' as const,
    orgName: 'Fiori Rossi',
    country: 'IT',
    address: 'Via dei Giardini 12\n20121 Milano',
    responsiblePerson: 'Chiara Rossi',
    contactEmail: 'chiara@lumivex.test',
    contactPhone: '+39 02 5550 0103',
    taxId: 'IT00000000417',
  };
  const signed = { agreedToTerms: true, declarationAgreed: true, reason: null };
  // The application is older (190 days) than the first sign-up (175 days). In USD the payouts come
  // to 17,530 cents paid out and 11,925 owed, together 29,455 earned; the 1,990 taken back count
  // in neither. The 2,450 in EUR are summed apart.
  return {
    applications: [
      {
        ...chiara,
        id: 'affiliate-application-chiara',
        owner: 'chiara',
        status: 'APPROVED',
        createdAt: ago(190),
        responsiblePersonTitle: 'Owner',
        businessLicenseKey: florist.key,
        businessLicenseName: florist.name,
        signatureName: 'Chiara Rossi',
        ...signed,
      },
      {
        id: 'affiliate-application-ben',
        owner: 'ben',
        status: 'PENDING',
        createdAt: ago(3),
        type: 'ORGANIZATION',
        programKind: 'DISTRIBUTOR',
        orgName: 'Harbour Films Ltd',
        country: 'GB',
        address: '14 Harbour Walk\nWhitby YO21 1DN',
        responsiblePerson: 'Ben Okafor',
        responsiblePersonTitle: 'Director',
        contactEmail: 'ben@lumivex.test',
        contactPhone: '+44 7700 900102',
        businessLicenseKey: films.key,
        businessLicenseName: films.name,
        signatureName: 'Ben Okafor',
        ...signed,
      },
    ],
    partners: [{ id: 'chiara', status: 'APPROVED', referralCode: CODE, ...chiara }],
    signUps: [
      ...BROUGHT.map((name, at) =>
        signUp(name, 175 - at * 12, { partnerId: 'chiara', isPaying: at % 3 === 0 }),
      ),
      signUp('Giulia Ferri', 9, { click: 4, isPaying: true }),
      signUp('Tomás Prieto', 6, { click: 38 }),
      signUp('Ines Morel', 5, { click: 95 }),
      signUp('Marta Bianchi', 4, { inviteCode: 'SPRING-01' }),
      signUp('Jonas Lind', 3, { inviteCode: 'SPRING-02' }),
      signUp('Petra Hahn', 1, {}),
    ],
    payouts: [
      payout('COMPLETED', 5, 4_180),
      payout('PAID', 4, 6_235),
      payout('CLAWED_BACK', 3, 1_990),
      payout('PAID', 3, 7_115),
      payout('PAID', 2, 2_450, 'EUR'),
      payout('COMPUTED', 1, 8_905),
      payout('PENDING', 0, 3_020),
    ],
  };
}

/**
 * The order matters: the place in the list sets the day and who pays. The first signed up 175 days
 * ago, the eleventh 175 - 10 * 12 = 55 days ago, and places 0, 3, 6 and 9 are paying. First names
 * must differ, as `signUp` makes the ids of them.
 */
const BROUGHT = [
  ...['Alba Conti', 'Nadia Greco', 'Luca Marini', 'Elsa Berg', 'Paolo Riva', 'Sofia Leone', 'Hugo Blanc'],
  ...['Irene Costa', 'Matteo Villa', 'Clara Winter', 'Dario Fonti'],
];

/**
 * What is left out here becomes null in the kept sign-up, or false for `isPaying`.
 */
interface Traces {
  partnerId?: string;
  inviteCode?: string;
  /** So many minutes before they signed up. */
  click?: number;
  isPaying?: boolean;
}

/**
 * The id comes from the first name alone: "Giulia Ferri" becomes "sign-up-giulia", by which the
 * tests choose her. The click's minutes are turned into days, 1440 to the day, and added to
 * `days`, so that the click lies before the sign-up.
 */
function signUp(name: string, days: number, { partnerId, inviteCode, click, isPaying }: Traces): KeptSignUp {
  return {
    id: `sign-up-${name.split(' ')[0]!.toLowerCase()}`,
    name,
    signedUpAt: ago(days),
    isPaying: isPaying ?? false,
    partnerId: partnerId ?? null,
    inviteCode: inviteCode ?? null,
    click: click === undefined ? null : { referralCode: CODE, at: ago(days + click / 1440) },
  };
}

/** Chiara's, for the month so many months ago. */
function payout(status: PayoutStatus, monthsAgo: number, amountCents: number, currency = 'USD'): KeptPayout {
  const now = new Date();
  // Counted in UTC from the first of the month, so that a 31st can't slip into a neighbouring
  // month. A negative month runs back into the year before: five months before February (1 - 5 =
  // -4) is September. The slice leaves year and month, such as "2025-09".
  const month = new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() - monthsAgo))
    .toISOString()
    .slice(0, 7);
  // The status is part of the id because one month can have two payouts: three months ago there is
  // one "PAID" and one "CLAWED_BACK".
  const id = `payout-${monthsAgo}-${status.toLowerCase()}`;
  return { id, status, month, amountCents, currency, partnerId: 'chiara' };
}

/**
 * Takes fractions of a day as well, which `signUp` needs for clicks that are minutes old.
 */
function ago(days: number): string {
  return new Date(Date.now() - days * DAY_MS).toISOString();
}
