// Somebody follows a link that isn't for them, asks its owner, and is let in; both hear of it from the bell.
import { writeFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;

beforeAll(async () => {
  service = await startSampleService();
  writeFileSync(service.fileOf('ada/Garden.html'), '<!DOCTYPE html><h1>Ada’s garden</h1>');
  // A page of the same name in the asker's own workspace is not the one that the link names.
  writeFileSync(service.fileOf('ben/Garden.html'), '<!DOCTYPE html><h1>Ben’s garden</h1>');
}, 90_000);
afterAll(() => service?.end());

async function followNews(page: Page, news: string): Promise<void> {
  await page.getByTestId('notifications').click();
  await page.getByTestId('notification-panel').getByRole('button', { name: news }).click();
}

test('a request reaches the owner, and the answer opens the page', async () => {
  const ben = await service.open('ben', '/app/ada/Garden.html');
  await ben.getByRole('radio', { name: 'Edit' }).check();
  await ben.getByLabel('Message (optional)').fill('For the seed order');
  await ben.getByRole('button', { name: 'Ask for access' }).click();
  await ben.getByText('Your request is on its way').waitFor();
  await ben.reload();
  await ben.getByText('Your request is on its way').waitFor();

  const ada = await service.open('ada', '/app/ada/?view=files');
  await followNews(ada, 'Ben Okafor asks for access to Garden');
  const request = ada.getByTestId('access-request');
  await request.getByText('For the seed order').waitFor();
  expect(await request.getByRole('radio', { name: 'Edit' }).isChecked()).toBe(true);
  await request.getByRole('button', { name: 'Share' }).click();
  await request.getByText('Ben Okafor can now view and edit.').waitFor();

  await followNews(ben, 'Ada Lindqvist gave you access to Garden');
  await ben.frameLocator('iframe[src*="mode=edit"]').getByText('Ada’s garden').waitFor();
}, 90_000);

test('only the owner decides, a refusal gives nothing, and nobody asks without end', async () => {
  const chiara = await service.open('chiara', '/app/chiara/?view=files');
  const ada = await service.open('ada', '/app/ada/?view=files');
  const api = `${service.origin}/api/v1`;
  const call = (page: Page, route: string, body?: object) =>
    page.evaluate(
      async ([address, json]) => {
        const headers = { 'Content-Type': 'application/json' };
        const answer = await fetch(address!, json ? { method: 'POST', body: json, headers } : {});
        return { status: answer.status, body: await answer.json() };
      },
      [api + route, body && JSON.stringify(body)],
    );
  const ask = (name: string) =>
    call(chiara, '/access-requests', { link: `${service.origin}/app/ada/${name}.html`, role: 'VIEWER' });

  await ask('Garden');
  const request = `/access-requests/${(await call(ada, '/notifications')).body[0].resourceId}`;
  const everything = { role: 'EDITOR', scope: 'workspace' };
  expect((await call(chiara, `${request}/approve`, everything)).status).toBe(404);
  await call(ada, `${request}/deny`, {});
  expect((await call(ada, `${request}/approve`, everything)).body.status).toBe('DENIED');
  expect((await call(chiara, '/files/ada/Garden.html')).status).toBe(403);

  for (const name of 'abcde') await ask(name);
  await chiara.goto(`${service.origin}/app/ada/Garden.html`);
  await chiara.getByLabel('Message (optional)').fill('Please');
  await chiara.getByRole('button', { name: 'Ask for access' }).click();
  await chiara.getByText('You have sent many requests').waitFor();
  expect(await chiara.getByLabel('Message (optional)').inputValue()).toBe('Please');
}, 90_000);
