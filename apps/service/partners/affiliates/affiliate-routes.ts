// The affiliates' own side: they apply, keep their profile, see what they have earned, and read the terms.
import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import type { AffiliateRoutes, ProgramKind } from '#shared/service/partners/affiliates.ts';
import type { HiddenPages } from '../../../desktop/platform/windows/hidden-pages.ts';
import { everybody, type RoutesFor } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { wholeText } from '../../serving/whole-text.ts';
import { applicant, partner } from '../partner-route.ts';
import type { StoredFiles } from '../stored-files.ts';
import { readTerms, termsVersions } from '../terms.ts';
import { applicationAnswer, figuresOf, partnerAnswer } from './affiliate-answers.ts';
import type { AffiliateRecords } from './affiliate-records.ts';
import { readApplication, readContact } from './read-application.ts';
import { termsPrinter } from './terms-pdf.ts';

/**
 * Both programmes' terms are read once, when the routes are made, so a request only chooses among
 * versions already in memory. The handlers share `records` with the staff's work, so what staff
 * decide shows at the next request.
 */
export function affiliateRoutes(
  records: AffiliateRecords,
  files: StoredFiles,
  hiddenPages: HiddenPages,
): RoutesFor<AffiliateRoutes> {
  const { applications, partners } = records;
  const print = termsPrinter(hiddenPages);
  const terms = {
    AFFILIATE: readTerms(join(import.meta.dirname, 'terms/affiliate')),
    DISTRIBUTOR: readTerms(join(import.meta.dirname, 'terms/distributor')),
  };
  // Whatever isn't exactly "DISTRIBUTOR", a missing parameter too, means "AFFILIATE", so
  // `terms[kind]` is there for any query.
  const kindIn = (query: URLSearchParams): ProgramKind =>
    query.get('programKind') === 'DISTRIBUTOR' ? 'DISTRIBUTOR' : 'AFFILIATE';

  return {
    'GET /affiliate/me': partner(({ person }) => {
      // An application has a random id and is found by its owner; a partner's id is the person's
      // own.
      const application = applications.all.find(({ owner }) => owner === person.id);
      const own = partners.find(person.id);
      return {
        personId: person.id,
        application: application ? applicationAnswer(application) : null,
        partner: own && partnerAnswer(own, records),
        figures: own && figuresOf(own, records),
      };
    }),

    'PATCH /affiliate/me': partner(async ({ person, json }) => {
      const own = partners.find(person.id);
      if (!own) return refusal(404, 'You aren’t one of our partners');
      // "ELIGIBLE" is worked out by `statusOf` for answers and isn't kept, so partners who show it
      // pass here as "APPROVED".
      if (own.status !== 'APPROVED') return refusal(409, 'Nothing here can be changed at the moment.');
      const given = await json();
      const contact = readContact(given, own.type === 'ORGANIZATION');
      if (contact instanceof Response) return contact;
      // `readContact` lets an empty name through, as an application may come without one; a
      // partner's profile may not.
      if (!contact.responsiblePerson) return refusal(400, 'Say who is responsible.');
      // Partners are shown just the last three characters of their tax id, so an empty one leaves
      // the kept one in place.
      return partners.change(own, { ...contact, taxId: wholeText(given.taxId, 60) || own.taxId });
    }),

    'POST /affiliate/apply': applicant(async ({ person, json }) => {
      const given = await json();
      const before = applications.all.find(({ owner }) => owner === person.id) ?? null;
      // An id may be left out, but one that is given must be that of their own application.
      // Without an earlier application any id is refused.
      if (given.applicationId !== undefined && given.applicationId !== before?.id)
        return refusal(404, 'There is no such application');
      // Just an application that was sent back can be sent again; one that is pending or decided
      // stays as it is.
      if (before && before.status !== 'CHANGES_REQUESTED')
        return refusal(409, 'You have applied already. The answer stands on your page.');
      const sent = readApplication(person, given, before, files);
      if (sent instanceof Response) return sent;
      // Each time it is signed anew.
      const createdAt = new Date().toISOString();
      // A resubmission waits for staff anew, without their former reason. `news` has no id, so the
      // changed record keeps the one it had.
      const news = { ...sent, status: 'PENDING' as const, reason: null, createdAt };
      if (before) return applications.change(before, news);
      const id = randomBytes(8).toString('hex');
      return applications.add({ ...news, id });
    }),

    'GET /affiliate/terms/versions': everybody(({ query }) => ({
      versions: termsVersions(terms[kindIn(query)]),
    })),

    'GET /affiliate/terms/:version/pdf': everybody(({ query, param }) => {
      const kind = kindIn(query);
      // Compared as text: "3" finds version 3, "03" finds none.
      const wanted = terms[kind].find(({ version }) => String(version) === param('version'));
      const title = kind === 'AFFILIATE' ? 'Terms for affiliates' : 'Terms for distributors';
      return wanted ? print(wanted, title) : refusal(404, 'There is no such version');
    }),
  };
}
