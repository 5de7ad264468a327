// Ambassadors to begin with: Emil has applied, and Dana is one, with something done of each kind of outcome.
import type { ActivityStatus, ActivityType } from '#shared/service/partners/ambassadors.ts';
import type { AmbassadorSamples, KeptActivity } from './ambassador-records.ts';

const DAY_MS = 86_400_000;

/**
 * Builds everything afresh with dates counted back from now, so the samples look recent whenever
 * they are made. The owners are ids of accounts, and have to match those that exist for names and
 * marks to be found.
 */
export function ambassadorSamples(): AmbassadorSamples {
  // Shared by both applications and spread last, so these values win over anything set above them.
  const signed = { agreedToTerms: true, declarationAgreed: true, reason: null };
  // The records have to agree with each other: the approved application has its ambassador, the
  // pending one has none. The days run in order too, with the application 96 days ago, the
  // acceptance 90 and the first activity 71. Activities stand oldest first, because the routes
  // turn them round.
  return {
    applications: [
      {
        id: 'ambassador-application-dana',
        owner: 'dana',
        status: 'APPROVED',
        createdAt: ago(96),
        plan: 'I lead a choir, and I know every other choir leader around Brno. We all fight with programmes and lyrics sheets: I want to show them how we make ours.',
        country: 'CZ',
        audienceSizeBand: 'UNDER_1K',
        socialHandles: { instagram: '@dana.sings' },
        signatureName: 'Dana Novak',
        ...signed,
      },
      {
        id: 'ambassador-application-emil',
        owner: 'emil',
        status: 'PENDING',
        createdAt: ago(2),
        plan: 'Every month I run an open evening at our library in Graz: people bring what they have to write, and we write it together. I would like to do three of them with Lumivex, the first one about letters to offices.\n\nI also translate, and could help with the German guides.',
        country: 'AT',
        audienceSizeBand: '1K_10K',
        otherLinks: 'https://library.example/open-evening',
        socialHandles: { youtube: '@emil-explains', linkedin: 'emil-haas' },
        signatureName: 'Emil Haas',
        ...signed,
      },
    ],
    ambassadors: [{ id: 'dana', status: 'ACTIVE', since: ago(90), country: 'CZ' }],
    activities: [
      activity(
        'WORKSHOP',
        'VERIFIED',
        'Concert programmes in one evening',
        71,
        'https://choirs.example/brno/workshop',
      ),
      activity(
        'TEMPLATE',
        'VERIFIED',
        'A lyrics sheet for twelve voices',
        48,
        'https://choirs.example/brno/lyrics',
      ),
      activity('SOCIAL', 'REJECTED', 'Photo of our new poster', 30, 'https://social.example/@dana.sings/88'),
      activity('EVENT', 'SUBMITTED', 'A table at the winter market, with a laptop to try it', 4),
    ],
  };
}

/**
 * Each activity belongs to the one sample ambassador.
 */
function activity(
  type: ActivityType,
  status: ActivityStatus,
  title: string,
  days: number,
  url: string | null = null,
): KeptActivity {
  // The id comes from the type, so WORKSHOP gives activity-workshop. A second activity of the same
  // type would get the same id and couldn't be told apart.
  const id = `activity-${type.toLowerCase()}`;
  return { id, type, status, title, url, createdAt: ago(days), ambassadorId: 'dana' };
}

/**
 * Counts in days of 24 hours: 2 means 172,800,000 milliseconds before now.
 */
function ago(days: number): string {
  return new Date(Date.now() - days * DAY_MS).toISOString();
}
