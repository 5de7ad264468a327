// What affiliates send, and which of their files are taken.
import { expect, test } from 'vitest';
import type { AffiliateApplication } from '#shared/service/partners/affiliates.ts';
import { programOf } from './affiliate-dashboard.tsx';
import {
  type ApplicationDraft,
  applicationRequest,
  draftOf,
  missingLabels,
  type RequestOptions,
} from './application-request.ts';
import { profileProblem, profileUpdate } from './profile-editor.tsx';
import { licenseProblem } from './upload-license.ts';

/**
 * Checks the affiliates' pure functions without drawing anything: building a draft, listing what
 * it lacks, turning it into a request, and judging licenses, profiles and addresses. Two drafts
 * serve several tests, so changing one moves more than one expectation. This one is a person alone
 * whose fields hold stray spaces and leftovers of an organisation, to show what gets trimmed or
 * dropped.
 */
const ALONE: ApplicationDraft = {
  type: 'INDIVIDUAL',
  orgName: 'Typed before',
  country: 'IT',
  address: ' Via Roma 1 ',
  contactEmail: ' chiara@lumivex.test',
  phone: { country: 'IT', number: '  ' },
  responsiblePerson: 'Chiara',
  responsiblePersonTitle: 'Owner',
  taxId: ' ',
  license: null,
  agreedToTerms: true,
  declarationAgreed: true,
  signatureName: ' Chiara ',
};
/**
 * The same draft as an organisation, with the optional parts filled in, so that none is left out
 * of the request.
 */
const ALL: ApplicationDraft = {
  ...ALONE,
  type: 'ORGANIZATION',
  phone: { country: 'IT', number: ' 02 1234 ' },
  taxId: 'IT1',
  license: { key: 'k', name: 'a.pdf', preview: 'data:' },
};

// For the person alone, "Typed before" and "Owner" belong to an organisation and are dropped,
// while the blank phone and tax number leave no key at all.
test.each<[string, ApplicationDraft, RequestOptions, string]>([
  [
    'a person alone',
    ALONE,
    {},
    '{"type":"INDIVIDUAL","country":"IT","contactEmail":"chiara@lumivex.test","agreedToTerms":true,"address":"Via Roma 1","responsiblePerson":"Chiara","declarationAgreed":true,"signatureName":"Chiara"}',
  ],
  [
    'an organisation that mends its application',
    ALL,
    { isDistributor: true, applicationId: 'a1', signatureImage: 'data:' },
    '{"type":"ORGANIZATION","country":"IT","contactEmail":"chiara@lumivex.test","agreedToTerms":true,"programKind":"DISTRIBUTOR","applicationId":"a1","orgName":"Typed before","address":"Via Roma 1","responsiblePerson":"Chiara","responsiblePersonTitle":"Owner","contactPhone":"+39 02 1234","taxId":"IT1","businessLicenseKey":"k","businessLicenseName":"a.pdf","declarationAgreed":true,"signatureName":"Chiara","signatureImage":"data:"}',
  ],
])('%s sends what is needed, in its order', (_, draft, options, body) => {
  // The text is compared rather than the object, so the order of the keys counts too.
  expect(JSON.stringify(applicationRequest(draft, options))).toBe(body);
});

test('an application that was sent back goes on from what was sent, and is signed anew', () => {
  // The parts that the form and the service hold differently are taken out here and put back in
  // their stored shape below.
  const { license, phone, taxId, ...sent } = ALL;
  const more = { contactPhone: '+39 02 1234', hasLicense: true, taxIdEnd: 'IT1', businessLicenseName: 'a.pdf' };
  const existing = { ...sent, ...more } as AffiliateApplication;
  // The typed address wins over the stored one, "+39 02 1234" is split into country and number,
  // and the tax number starts empty although its end is known.
  const draft = draftOf(existing, { address: 'Via Nuova 2' });
  expect(draft).toMatchObject({
    address: 'Via Nuova 2',
    phone: { country: 'IT', number: '02 1234' },
    taxId: '',
  });
  // Stands in for the translation: it cuts the prefix, so the labels can be compared as short
  // keys.
  const t = (key: string) => key.replace('affiliate.form.', '');
  // The draft has no new license, but hasLicense makes up for it; just the signing is left.
  expect(missingLabels(draft, existing, t)).toEqual(['agreeTermsShort', 'declarationShort', 'signatureShort']);
  const isLacking = { ...ALL, license: null, contactEmail: 'chiara@', orgName: ' ' };
  // The labels follow the order of the form, not the order in which the fields were spoiled above.
  expect(missingLabels(isLacking, null, t)).toEqual(['orgName', 'email', 'license']);
  expect(missingLabels(ALONE, null, t)).toEqual([]);
});

// Either the ending, in any case, or the type is enough. The type is judged before the size, so
// the 99 MB picture is told about its type. Exactly 10,485,760 bytes still pass and one more
// doesn't.
test.each([
  ['scan.PDF', '', 9, null],
  ['scan', 'image/jpeg', 9, null],
  ['scan.heic', 'image/heic', 99_000_000, 'affiliate.errors.licenseType'],
  ['scan.pdf.html', 'text/html', 9, 'affiliate.errors.licenseType'],
  ['scan.png', 'image/png', 10 * 1024 * 1024, null],
  ['scan.png', 'image/png', 10 * 1024 * 1024 + 1, 'affiliate.errors.licenseSize'],
])('the license %s (%s, %i bytes): %s', (name, type, size, problem) => {
  expect(licenseProblem({ name, type, size })).toBe(problem);
});

test('a profile is checked in the order of its messages, and sends a tax number only when there is a new one', () => {
  const profile = { country: ' ', address: '', responsiblePerson: '7', contactEmail: 'a', contactPhone: ' 1 ' };
  const mended = [
    { contactEmail: 'a@b.test' },
    { responsiblePerson: '李' },
    { country: 'IT' },
    { address: 'x' },
  ];
  // Round by round one more field is mended: slice(0, 0) mends nothing and reports the email,
  // slice(0, 1) mends the email and reports the name, and so on.
  const problems = mended.map((_, at) => profileProblem(Object.assign({}, profile, ...mended.slice(0, at))));
  expect(problems.map((key) => key?.split('.').at(-1))).toEqual(['email', 'rep', 'country', 'address']);
  expect(profileProblem(Object.assign({}, profile, ...mended))).toBeNull();
  const draft = { ...profile, orgName: 'Fiori ', taxId: ' ' };
  // A person alone sends no organisation name, and the blank tax number is left out, which leaves
  // just the keys of the profile.
  expect(Object.keys(profileUpdate(draft, { type: 'INDIVIDUAL' }))).toEqual(Object.keys(profile));
  expect(profileUpdate({ ...draft, taxId: '2 ' }, { type: 'ORGANIZATION' })).toMatchObject({
    orgName: 'Fiori',
    taxId: '2',
    contactPhone: '1',
  });
});

test('an address tells whom the portal is for', () => {
  expect(['?program=distributor', '?program=x', ''].map(programOf)).toEqual([
    'DISTRIBUTOR',
    'AFFILIATE',
    'AFFILIATE',
  ]);
});
