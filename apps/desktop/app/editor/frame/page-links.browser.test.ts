/*
 * Follows links as the open page `team/plan.html` would, with the browser's press state faked, and
 * gathers in `went` where each of them led.
 */
import { expect, test, vi } from 'vitest';
import { openExternalUrl } from '../reports/external-links.ts';
import { followPageLink } from './page-links.ts';

vi.mock('../reports/external-links.ts');

test('a page leads out of the workspace by the person’s presses only, and to one place with each', () => {
  const press = vi.spyOn(navigator.userActivation, 'isActive', 'get');
  const went: string[] = [];
  vi.mocked(openExternalUrl).mockImplementation(async (address) => void went.push(address));
  const follow = (...links: string[]) => {
    went.length = 0;
    for (const link of links)
      followPageLink(link, {
        filePath: 'team/plan.html',
        previewMode: false,
        onNavigate: (path, { at = '' }) => went.push(path + new URL(at).search + new URL(at).hash),
        onAppAddress: (address) => went.push(address),
        onPlace: (address) => went.push(new URL(address).hash),
      });
    return went;
  };
  press.mockReturnValue(false);
  expect(follow('https://a.test/', '/app/team/settings', 'next.html')).toEqual(['team/next.html']);
  expect(follow('quiz.html?level=2#costs', 'plan.html#costs')).toEqual([
    'team/quiz.html?level=2#costs',
    '#costs',
  ]);
  // The links refused above never reached the check for a second one, so the first link here still
  // has its press. The other two come within 500 ms of it and are dropped, the application's own
  // address included.
  press.mockReturnValue(true);
  expect(follow('https://a.test/', 'https://b.test/', '/app/team')).toEqual(['https://a.test/']);
});
