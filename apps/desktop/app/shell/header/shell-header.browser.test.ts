/*
 * Lays the header's markup out in a real browser, with the app's own style sheets and at the width
 * of a phone, and measures what is left for the place button and the title.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '../app.css';
import './shell-header.css';

test('on a phone that is offline, one can still read the page’s name and press the way back', async () => {
  await page.viewport(390, 800);
  document.body.innerHTML = `
    <header class="sh-bar" style="width:390px">
      <nav class="sh-crumb" style="flex:1">
        <button class="sh-crumb-place"><svg width="16" height="16"></svg><span>Spring fair</span></button>
        <h1 class="sh-title">Plan for the spring fair</h1>
      </nav>
      <button class="sh-save" data-tone="warn"><svg width="15" height="15"></svg><span class="sh-save-short">Not saved</span></button>
      <div style="flex:none;width:200px"></div>
    </header>
    <div class="sh-connection"></div>`;
  const widthOf = (part: string) => document.querySelector(part)!.getBoundingClientRect().width;
  expect(widthOf('.sh-crumb-place')).toBeGreaterThanOrEqual(widthOf('.sh-crumb-place svg'));
  const besideWords = widthOf('.sh-title');
  // The notice goes in beside the header, which itself stays untouched. Whatever width the title
  // gains must therefore come from the style sheets alone, and 40 pixels is more than rounding
  // could give.
  document.querySelector('.sh-connection')!.innerHTML =
    '<div class="sh-connection-notice" data-tone="warn"></div>';
  expect(widthOf('.sh-title')).toBeGreaterThan(besideWords + 40);
});
