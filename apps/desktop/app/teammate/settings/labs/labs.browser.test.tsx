/*
 * Drives the labs settings in a browser, once through the scripted settings screen and once
 * through the nearby row alone. The first test flips a flag by its switch while a second component
 * reads the same flag through useLabs, then looks at labsOn and localStorage directly. The second
 * test hands the row a sample service whose fetch it can hold back, and follows one file from
 * waiting through a refusal to a saved copy.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { scriptedHost } from '../../thread/scripted/scripted-host.ts';
import { ScriptedSettings } from '../scripted/scripted-settings.tsx';
import { labsOn, setLabs, useLabs } from './labs-flags.ts';
import { NearbyLabsRow } from './nearby/nearby-labs-row.tsx';
import { sampleNearby } from './nearby/sample-nearby.ts';

const OtherView = () => <output>{useLabs('askList') ? 'lists grow' : 'lists stand'}</output>;

test('a feature in trial is switched for every view of the page, and leaves nothing when it is off', async () => {
  // Starts from a known position, since the flag is shared by the page and not owned by a
  // component.
  setLabs('askList', false);
  await render(
    <>
      <OtherView />
      <ScriptedSettings host={scriptedHost()} steps={['settings:labs']} />
    </>,
  );
  await expect.element(page.getByTestId('labs-readyCopy')).not.toBeInTheDocument();
  await expect.element(page.getByTestId('labs-nearby')).not.toBeInTheDocument();
  await page.getByTestId('labs-askList').click();
  await expect.element(page.getByText('lists grow')).toBeInTheDocument();
  await page.getByTestId('labs-askList').click();
  await expect.element(page.getByText('lists stand')).toBeInTheDocument();
  expect([labsOn('askList'), Object.keys(localStorage).filter((key) => key.includes('askList'))]).toEqual([
    false,
    [],
  ]);
});

test('whoever is asked nearby may refuse, and can be asked again', async () => {
  const service = sampleNearby();
  const search = vi.spyOn(service, 'search');
  // Keeps the first fetch hanging until the test resolves it, so the waiting words can be seen.
  // Once resolved it holds nothing back, and the second try runs straight through.
  const asked = Promise.withResolvers<void>();
  const { fetch } = service;
  service.fetch = async (...which) => {
    await asked.promise;
    return fetch(...which);
  };
  await render(
    <ScriptedSettings host={scriptedHost()}>
      {(ctx) => <NearbyLabsRow ctx={ctx} service={service} />}
    </ScriptedSettings>,
  );
  await page.getByTestId('labs-nearby').click();
  await page.getByTestId('nearby-open').click();
  await page.getByRole('button', { name: 'Maya’s phone' }).click();
  await userEvent.keyboard('{Enter}');
  const field = page.getByRole('searchbox');
  await field.fill('  ');
  await userEvent.keyboard('{Enter}');
  expect(search).not.toHaveBeenCalled();
  // Matches one of the two sample files, so there is a single Get button to find.
  await field.fill('lease');
  await userEvent.keyboard('{Enter}');
  const get = page.getByRole('button', { name: 'Get', exact: true });
  await get.click();
  await expect.element(page.getByText('Waiting for Maya’s phone…')).toBeVisible();
  asked.resolve();
  await expect.element(page.getByText('Maya’s phone would rather not send it.')).toBeVisible();
  // The sample refuses only once, and a declined file keeps its button.
  await get.click();
  await expect.element(page.getByRole('button', { name: 'Show' })).toBeVisible();
});
