/*
 * Draws the settings in a browser and follows the people in photos through them: the door, the
 * consent, the erasing and the page of one person. `show` puts a sample bridge on the window and
 * renders the steps over a scripted host, whose `calls` list what the settings asked for, such as
 * 'back' or 'say'. Tests click as a person would and then look at the screen, at those calls or at
 * the bridge itself. The last table needs no screen: it checks the words of `peopleReason` alone.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { translate } from '../../../core/words/translate.ts';
import { scriptedHost } from '../../thread/scripted/scripted-host.ts';
import { ScriptedSettings } from '../scripted/scripted-settings.tsx';
import { peopleReason } from './people-reason.ts';
import type { PeopleView } from './photo-people-bridge.ts';
import { samplePeople } from './sample-people.ts';

// A bridge left on the window would reach the next test, and the one about missing photos needs a
// window without it.
afterEach(() => vi.unstubAllGlobals());

/**
 * The bridge has to be there before the render, because the steps ask for it while they are built.
 * `first` replaces parts of the sample view, so a test can begin locked or off.
 */
const show = async (steps: string[], first?: Partial<PeopleView>) => {
  const bridge = samplePeople(first);
  vi.stubGlobal('lxTiravelPeople', bridge);
  const host = scriptedHost();
  await render(<ScriptedSettings host={host} steps={steps} />);
  return { host, bridge };
};

test.each([
  [{ state: 'locked', stored: false, people: [] }, null],
  [{ state: 'locked', stored: true, people: [] }, 'Not available now. Faces are stored on this computer.'],
  [{ state: 'off', stored: false, people: [] }, 'Off'],
] as const)('the door of %o says: %s', async (view, words) => {
  await show(['settings:computer'], view);
  const door = page.getByTestId('photo-people');
  // The title and the words below it have no space between them in the text content, as in "People
  // in your photosOff".
  if (words) await expect.element(door).toHaveTextContent(`People in your photos${words}`);
  else await expect.element(door).not.toBeInTheDocument();
});

test('where no photos are looked at, sheets about people in them are taken away, also two in a row', async () => {
  const host = scriptedHost();
  const steps = ['settings:devices', 'settings:photo-people', 'photo-person:theo'];
  await render(<ScriptedSettings host={host} steps={steps} />);
  await expect.element(page.getByRole('tab', { name: 'Devices' })).toBeVisible();
  // Each of the two steps that came to null asks to go back once, which leaves the devices.
  expect(host.calls).toEqual([['back'], ['back']]);
});

test('nobody is looked for before the person agrees, and everything can be erased again', async () => {
  const { host } = await show(['settings:photo-people'], { state: 'off', stored: false, people: [] });
  await page.getByTestId('people-agree').click();
  // Agreeing with an empty list brings in the whole sample family, where Mira is second after the
  // person themself.
  await expect.element(page.getByTestId('photo-person').nth(1)).toHaveTextContent('Mira');
  await page.getByTestId('people-erase').click();
  await expect.element(page.getByRole('button', { name: 'Keep' })).toHaveFocus();
  await page.getByTestId('people-erase-go').click();
  await expect.element(page.getByTestId('people-agree')).toBeVisible();
  expect(host.calls).toContainEqual(['say', 'All faces are erased.']);
});

test('faces that are somebody else’s leave the person; without any, the page closes', async () => {
  const { host, bridge } = await show(['photo-person:theo']);
  // Each of Theo's six sample faces is chosen, so taking them off leaves him without any and the
  // sample bridge drops him.
  for (const face of await page.getByRole('button', { name: /^Face/ }).all()) await face.click();
  await page.getByTestId('not-this').click();
  // The faces have 240 ms to leave the screen before the bridge is asked, so the words come later
  // than the click.
  await vi.waitFor(() => expect(host.calls).toContainEqual(['say', 'That isn’t Theo any more.']));
  await vi.waitFor(() => expect(host.calls).toContainEqual(['back']));
  // The sample bridge counts its tokens from 0, and this was the first taking.
  await bridge.undo('0');
  expect((await bridge.view()).people.map(({ id }) => id)).toContain('theo');
});

test.each([
  [{ band: 'might', names: ['Mira', 'Theo'] }, 'Maybe Mira'],
  [{ band: 'might', names: [], doubt: 'you' }, 'Maybe you'],
  [{ band: 'might', names: [] }, 'Maybe '],
  [{ band: 'moment', names: ['you', 'Theo'] }, 'you and Theo, for a moment'],
] as const)('%o reads “%s”', (people, words) => {
  expect(
    peopleReason((key, given) => translate('en', key, given), 'en', {
      ...people,
      names: [...people.names],
    } as never),
  ).toBe(words);
});
