/*
 * Runs the first run in a real browser up to the box step and out again, with a scripted host in
 * place of the real one. The fake bridge gathers what the app asks to have remembered, and the
 * last check reads it there. In between, the sheet's rectangle is compared with the numbers by
 * which the stage places the box.
 */
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../../core/kit/look.css';
import { scriptedMine } from '../../../summon/scripted/scripted-mine.ts';
import { ScriptedThread } from '../../../thread/scripted/scripted-thread.tsx';
import { OnboardLayer } from '../../layer/onboard-layer.tsx';
import { sampleBox } from './test-box.ts';

afterEach(() => {
  delete window.teammateW3;
  sessionStorage.clear();
});

test('where the search tells what it understands, the first run ends with the box, which stands where the sheet was', async () => {
  await page.viewport(1100, 800);
  let kept: object = {};
  window.teammateW3 = {
    async invoke(channel, given) {
      // Each patch is merged into the ones before, so the end of the test sees them all together.
      if (channel === 'w3:onboard:remember') kept = { ...kept, ...Object(given) };
      return kept;
    },
    on: () => () => {},
  };
  const mine = scriptedMine(undefined, {
    caps: { shareFolders: true, searchesHere: true, savesToDisk: true, startAtLogin: false },
    me: async () => null,
    workspaces: async () => [{ id: 'local', name: '', kind: 'PERSONAL', enabled: true }],
    people: async () => [],
  });
  // Has to come before the render: without the since and match functions BoxStep ends at once and
  // no field appears.
  Object.assign(mine.host.mine!, sampleBox(12));
  await render(
    <ScriptedThread host={mine.host} thread="self">
      {(env) => <OnboardLayer {...env} />}
    </ScriptedThread>,
  );
  await page.getByTestId('onboarding-go').click();
  const sheet = page.getByTestId('onboarding').element().getBoundingClientRect();
  await page.getByTestId('onboarding-go').click();
  await expect.element(page.getByTestId('first-box-ask')).toHaveFocus();
  const { W, cx0, cy0 } = window.__tmb!.stage.g;
  // Compared without tolerance: the same width, no shift sideways, and the middle at half the
  // sheet's height below its top.
  expect([W, cx0, cy0]).toEqual([sheet.width, 0, sheet.top + sheet.height / 2]);
  await userEvent.keyboard('garlic');
  await page.getByTestId('first-box-done').click();
  await expect.element(page.getByTestId('onboarding')).not.toBeInTheDocument();
  expect(kept).toMatchObject({ boxSeen: true, readySeen: true, finished: true });
});
