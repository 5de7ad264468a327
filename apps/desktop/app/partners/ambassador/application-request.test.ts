import { expect, test } from 'vitest';
import { applicationRequest, draftOf } from './application-request.ts';

const SIGNED = { agreedToTerms: true, declarationAgreed: true, signatureName: ' Emil ' };
const END = '"agreedToTerms":true,"declarationAgreed":true,"signatureName":"Emil"';

test.each([
  [
    { plan: ' A ', country: 'AT', otherLinks: ' ', socialHandles: { youtube: '  ' } },
    {},
    `{"plan":"A","country":"AT","socialHandles":{},${END}}`,
  ],
  [
    {
      plan: 'A',
      country: 'AT',
      audienceSizeBand: '1K_10K' as const,
      otherLinks: 'a.test ',
      socialHandles: { x: 'e', elsewhere: 'e', instagram: ' @emil ' },
    },
    { applicationId: 'a1', signatureImage: 'data:' },
    `{"plan":"A","country":"AT","audienceSizeBand":"1K_10K","otherLinks":"a.test","socialHandles":{"instagram":"@emil","x":"e"},${END},"signatureImage":"data:","applicationId":"a1"}`,
  ],
])('case %#: an application is sent without what is empty', (typed, options, body) => {
  expect(JSON.stringify(applicationRequest(draftOf(null, { ...SIGNED, ...typed }), options))).toBe(body);
});
