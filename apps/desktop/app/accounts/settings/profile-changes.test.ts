import { expect, test } from 'vitest';
import { editsOf, isProfileDirty, profileChanges } from './profile-changes.ts';

const ada = { displayName: 'Ada', firstName: null, countryCode: 'DE' };
const now = { locale: 'en', textSize: 'medium' } as const;

test.each([
  [{}, now, {}],
  [{ firstName: ' Augusta  ' }, now, { firstName: 'Augusta' }],
  [{ displayName: 'Ada ' }, now, {}],
  [{ country: '' }, now, { countryCode: '' }],
  [{}, { locale: 'de', textSize: 'large' } as const, { locale: 'de', textSize: 'large' }],
])('%o in an app with %o sends %o', (edits, held, sent) => {
  expect(profileChanges({ ...editsOf(ada), ...edits }, ada, held)).toEqual(sent);
});

test('there is something to save once words differ, not the spaces around them', () => {
  const typed = (displayName: string) => ({ ...editsOf(ada), displayName });
  expect([typed(' Ada '), typed('Augusta')].map((edits) => isProfileDirty(edits, ada))).toEqual([false, true]);
});
