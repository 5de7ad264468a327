// Ben writes in a shared page without a connection. Ada takes his right to write away meanwhile, and then the page.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

const PLAN = '/app/harbour/Spring%20fair/Plan/index.html';

let service: SampleService;
beforeAll(async () => {
  service = await startSampleService();
});
// The start can fail, and then there is no service to end.
afterAll(() => service?.end());

test.each([
  ['may only read the page by then', 'PATCH', 'What you last wrote in it is still kept on this device.'],
  ['may not see it any more', 'DELETE', 'You no longer have access to this page.'],
])('what he wrote becomes a page of his own when he %s', async (_, method, told) => {
  const ada = await service.open('ada', PLAN);
  // Asks the route from inside Ada's window, so her session's cookies go with it. Without a role
  // the body stays undefined, and DELETE goes out with none.
  const giveBen = (method: string, role?: string) =>
    ada.evaluate(
      async ([method, body]) => {
        const headers = { 'Content-Type': 'application/json' };
        const answer = await fetch('/api/v1/workspaces/ws-harbour/members/ben', { method, headers, body });
        if (!answer.ok) throw new Error(await answer.text());
      },
      [method, role && JSON.stringify({ role })] as const,
    );
  // The first case leaves Ben a viewer, so the second has to make him an editor again before he
  // can write.
  await giveBen('PATCH', 'EDITOR');
  const ben = await service.open('ben', PLAN);
  const frame = ben.frameLocator('iframe[src*="mode=edit"]');
  await frame.locator('h1').first().click();
  await ben.keyboard.press('End');
  await ben.keyboard.type(' in May');
  await ada.frameLocator('iframe[src*="mode=edit"]').getByText('in May').first().waitFor();
  // What he types from here on stays in his browser, and he hears nothing of the change until he
  // is back.
  await ben.context().setOffline(true);
  await ben.keyboard.type(`, says ${method}`);
  await frame.getByText(`says ${method}`).first().waitFor();
  await giveBen(method, method === 'PATCH' ? 'VIEWER' : undefined);
  await ben.context().setOffline(false);
  await ben.getByText(told).first().waitFor();
  await ben.getByRole('button', { name: 'Make a page of it' }).first().click();
  // The new page lies in his own workspace, below /app/ben/, and no longer in the harbour one.
  await expect.poll(() => decodeURIComponent(ben.url())).toMatch(/\/app\/ben\//);
  await frame.getByText(`says ${method}`).first().waitFor();
  await ben.context().close();
  await ada.context().close();
});
