// The ambassadors' own side: they apply, and see how they and their activities stand.
import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import {
  type AmbassadorApplication,
  type AmbassadorApplicationRequest,
  type AmbassadorRoutes,
  AUDIENCE_SIZE_BANDS,
} from '#shared/service/partners/ambassadors.ts';
import type { Filed } from '#shared/service/partners/applications.ts';
import type { Person } from '../../accounts/people.ts';
import type { RoutesFor } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { wholeText } from '../../serving/whole-text.ts';
import { applicant, partner } from '../partner-route.ts';
import { readSigned } from '../sent-application.ts';
import { readTerms, termsInForce } from '../terms.ts';
import type { AmbassadorRecords, KeptAmbassadorApplication } from './ambassador-records.ts';

/**
 * Entries are counted before they are checked, so unusable ones take up places too.
 */
const MOST_NETWORKS = 20;

export function ambassadorRoutes({
  applications,
  ambassadors,
  activities,
}: AmbassadorRecords): RoutesFor<AmbassadorRoutes> {
  // The terms are read once, when the routes are built, so a new file needs a restart. Which of
  // them is in force is asked with each request.
  const terms = readTerms(join(import.meta.dirname, 'terms'));
  // One application per person is enough to look for, because applying again changes the one that
  // is there. Null, unlike undefined, survives as a field in the JSON.
  const applicationOf = ({ id }: Person) => applications.all.find(({ owner }) => owner === id) ?? null;

  return {
    'GET /ambassador/me': partner(({ person }) => {
      const application = applicationOf(person);
      const ambassador = ambassadors.find(person.id);
      // The summary is taken out, and the rest of the terms goes to the page.
      const { summary: _summary, ...current } = termsInForce(terms);
      // Activities are added at the end, so turning them round puts the latest first. The filter
      // has made a new array by then, and the kept list stays in its order.
      return {
        personId: person.id,
        application: application && applicationAnswer(application),
        ambassador: ambassador && { id: person.id, status: ambassador.status, since: ambassador.since },
        activities: activities.all
          .filter(({ ambassadorId }) => ambassadorId === person.id)
          .map(({ ambassadorId: _own, ...activity }) => activity)
          .reverse(),
        terms: current,
      };
    }),

    'POST /ambassador/apply': applicant(async ({ person, json }) => {
      const given = await json();
      const before = applicationOf(person);
      // An id in the request must be that of the person's own application. Somebody who hasn't
      // applied yet and sends one gets the 404 as well.
      if (given.applicationId !== undefined && given.applicationId !== before?.id)
        return refusal(404, 'There is no such application');
      // Only an application that staff sent back can be replaced. One that is waiting, approved or
      // declined stays as it is.
      if (before && before.status !== 'CHANGES_REQUESTED')
        return refusal(409, 'You have applied already. The answer stands on your page.');
      const sent = readApplication(person, given);
      if (sent instanceof Response) return sent;
      // Each time it is signed anew.
      const createdAt = new Date().toISOString();
      // The old reason is cleared and the application waits again. There is no id among these
      // fields, so a changed application keeps the one it had.
      const news = { ...sent, status: 'PENDING' as const, reason: null, createdAt };
      if (before) return applications.change(before, news);
      const id = randomBytes(8).toString('hex');
      return applications.add({ ...news, id });
    }),
  };
}

/** The signature stays where it is. */
export function applicationAnswer(kept: KeptAmbassadorApplication): AmbassadorApplication {
  // The owner's id is taken out along with the signature. Staff get their answer through this too,
  // and add the name themselves.
  const { owner, signatureImage, ...application } = kept;
  return application;
}

/**
 * Gives either the fields to keep or the refusal to send, and writes nothing, so a refused attempt
 * leaves the earlier application whole.
 */
function readApplication(
  { id: owner }: Person,
  given: Partial<Record<keyof AmbassadorApplicationRequest, unknown>>,
): Omit<KeptAmbassadorApplication, keyof Filed> | Response {
  const plan = wholeText(given.plan, 10_000);
  // The code must come in capitals: 'AT' passes and 'at' is refused.
  const country = wholeText(given.country, 2);
  if (!plan) return refusal(400, 'Tell us what you have in mind.');
  if (!/^[A-Z]{2}$/.test(country)) return refusal(400, 'Choose your country.');
  const signed = readSigned(given);
  if (signed instanceof Response) return signed;
  // Object() turns a missing value or null into an empty object, so there is nothing to go through
  // and no error. Given a text, the keys would be digits, which the check of the network names
  // drops.
  const handles = Object.entries(Object(given.socialHandles) as object).slice(0, MOST_NETWORKS);
  // Optional fields are set to undefined when they don't hold, so that a second attempt overwrites
  // what the first one left. The empty signature image stands before the signed fields for that
  // reason: a new image replaces it, and without one the old image goes.
  return {
    owner,
    plan,
    country,
    audienceSizeBand: AUDIENCE_SIZE_BANDS.find((band) => band === given.audienceSizeBand),
    otherLinks: wholeText(given.otherLinks, 2000) || undefined,
    socialHandles: Object.fromEntries(
      handles.flatMap(([network, handle]) =>
        /^[a-z]{1,20}$/.test(network) && wholeText(handle, 200) ? [[network, wholeText(handle, 200)]] : [],
      ),
    ),
    signatureImage: undefined,
    ...signed,
  };
}
