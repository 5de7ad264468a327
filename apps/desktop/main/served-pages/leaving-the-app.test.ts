import { expect, test } from 'vitest';
import { standInHost } from '../../platform/stand-in-host.ts';
import { confirmExternal } from './outside-links.ts';

test('a link leaves for the browser only when the person agrees, and only to the web or to mail', async () => {
  const host = standInHost();
  const window = await host.openWindow({ url: 'http://app.lxlocal.localhost/', partition: 'local' });
  host.answers.ask.push(0, 1);
  await confirmExternal(host, window, 'HTTPS://example.org/a');
  await confirmExternal(host, window, 'mailto:a@example.org');
  await confirmExternal(host, window, 'https://example.org/closed-the-question');
  expect(host.opened).toEqual(['HTTPS://example.org/a']);
  expect(host.asked).toHaveLength(3);
  await confirmExternal(host, window, `https://bank.example:${'a'.repeat(400)}@elsewhere.example/`);
  const detail = expect.stringMatching(/^https:\/\/elsewhere\.example\/\n/);
  expect(host.asked.pop()).toMatchObject({ detail });
  for (const address of ['file:///etc/passwd', 'javascript:alert(1)', 'lxlocal://app/'])
    await confirmExternal(host, window, address);
  expect(host.asked).toHaveLength(3);
});
