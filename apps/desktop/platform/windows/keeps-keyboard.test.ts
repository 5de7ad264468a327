// A page beside a field tries to get what is typed there.
import { chromium } from 'playwright-core';
import { expect, test } from 'vitest';
import { TEST_BROWSER } from '../../../../scripts/test-browser.ts';
import { WITH_FEATURES } from './driven-browser.ts';

/**
 * The frame is on another host than the app, and `allow` denies it focus that no user action
 * brought.
 */
const APP = `<input><iframe src="http://page.test/" sandbox="allow-scripts allow-same-origin"
  allow="focus-without-user-activation 'none'"></iframe>`;
/** Only timers: what a test evaluates in a frame counts as a press there. */
const PAGE = `<p contenteditable></p><script>
  setInterval(() => { window.focus(); document.querySelector('p').focus() }, 20);
</script>`;

test('a page takes the keyboard by no script, and writes where the app has given it', async () => {
  const browser = await chromium.launch({ ...TEST_BROWSER, args: [...TEST_BROWSER.args!, WITH_FEATURES] });
  try {
    const page = await browser.newPage();
    // Every request is answered here, so neither host has to exist: page.test gets the greedy
    // page, any other address the app.
    await page.route('**', (route) =>
      route.fulfill({
        contentType: 'text/html',
        body: route.request().url().includes('page.test') ? PAGE : APP,
      }),
    );
    await page.goto('http://app.test/');
    await page.locator('input').click();
    // At 30 ms a key the typing outlasts the frame's 20 ms timer, so it grabs for the focus
    // between letters.
    await page.keyboard.type('only here', { delay: 30 });
    expect(await page.locator('input').inputValue()).toBe('only here');
    // Run in the app's page, not in the frame: the app hands over the focus itself. The 100 ms
    // after it leave the frame's timer about five turns to focus its paragraph.
    await page.evaluate(`document.querySelector('iframe').focus()`);
    await page.waitForTimeout(100);
    await page.keyboard.type('and there');
    await expect.poll(() => page.frameLocator('iframe').locator('p').textContent()).toBe('and there');
  } finally {
    await browser.close();
  }
});
