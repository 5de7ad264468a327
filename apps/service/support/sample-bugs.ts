// What people have reported before: a report in every status, of both products.
import type { BugReport } from '#shared/service/support.ts';
import { SERVICE_APP_HOST } from '#shared/shell/local-hosts.ts';

/**
 * Builds the five reports that a list starts with when none is kept yet. Their times are reckoned
 * back from the moment of the call, so they look equally old whenever a service is first started,
 * while their ids are fixed. The port goes into the addresses of the pages that some of them speak
 * of.
 */
const DAY_MS = 86_400_000;

/**
 * Parts of a day work too: 0.2 days are 17,280,000 ms, so that report is 4.8 hours old. As this is
 * the newest, none of the samples counts towards the hourly limit of its sender when the list is
 * made.
 */
const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString();

/** `port`: where this service is. */
export function sampleBugs(port: number): BugReport[] {
  // Reports from a browser name a page under this address, which leads to this very service only
  // if the port is the one it listens on.
  const app = `http://${SERVICE_APP_HOST}:${port}/app`;
  return [
    {
      publicId: 'BUG-5A0C71E2',
      status: 'open',
      product: 'lumivex',
      surface: 'browser',
      description: 'The second column of my price list is cut off when I print it on A5.',
      replyTo: 'chiara@lumivex.test',
      createdAt: daysAgo(0.2),
      url: `${app}/chiara`,
      userAgent: 'Mozilla/5.0 (Macintosh; Intel Mac OS X 15_2) Chrome/143.0 Safari/537.36',
      accessConsent: true,
      consoleLog: '08:41:12.310 warn: [print] a column is wider than the paper',
    },
    {
      publicId: 'BUG-19F4D8B6',
      status: 'open',
      product: 'tiravel',
      surface: 'mac',
      description: 'It found last year’s lease in place of the new one.',
      replyTo: 'ben@lumivex.test',
      createdAt: daysAgo(1.4),
      metadata: {
        surface: 'mac',
        emailVerified: true,
        from: 'results',
        facts: { os: 'macOS 15', searched: ['Office', 'Leases'] },
      },
    },
    {
      publicId: 'BUG-C3E9027D',
      status: 'triaged',
      product: 'lumivex',
      surface: 'browser',
      description: 'The calculator on my page shows nothing.',
      replyTo: 'dana@lumivex.test',
      createdAt: daysAgo(3),
      url: `${app}/dana`,
      consoleErrors: ['TypeError: rates.find is not a function', 'fetch failed: /rates.json'],
      allowPageAccess: true,
      sharedWithSupport: false,
    },
    {
      publicId: 'BUG-7710AB4F',
      status: 'closed',
      product: 'tiravel',
      surface: 'iphone',
      description: 'The button under the photo was behind the keyboard.',
      replyTo: 'lena@example.test',
      createdAt: daysAgo(12),
      metadata: { surface: 'iphone', emailVerified: false, facts: { os: 'iOS 19' } },
    },
    {
      publicId: 'BUG-E28D5530',
      status: 'wont-fix',
      product: 'lumivex',
      surface: 'android',
      description: 'Please let me write upside down.',
      replyTo: 'ben@lumivex.test',
      createdAt: daysAgo(30),
      accessConsent: true,
    },
  ];
}
