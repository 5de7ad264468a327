/*
 * Runs the script from earlyAnswers in real iframes, written piece by piece so that presses land
 * while the page is still loading. The first test presses before the page's own listeners exist
 * and checks that each press is replayed once. The second lets a script fail, later gives its
 * retries a working address, and checks what is held, forgotten or let through meanwhile. Results
 * come back through globals of the frame's window.
 */
import { expect, onTestFinished, test } from 'vitest';
import { earlyAnswers } from './early-answers.ts';

test('what is sent before the page is all there reaches the scripts at its end, once', async () => {
  const frame = document.createElement('iframe');
  document.body.append(frame);
  const page = frame.contentDocument!;
  const form = '<form><input name="who" value="Ada"><button name="by" value="me">Send</button></form>';
  const save = '<button type="button" data-lx-save="wish">Wish</button>';
  page.open();
  page.write(`<head>${earlyAnswers(form + save)}</head><body>${form}${save}`);
  const press = () => {
    for (const button of page.querySelectorAll('button')) button.click();
  };
  press();
  // A second round adds nothing: held presses are keyed by the pressed element, so the form and
  // the button keep one entry each.
  press();
  page.write(`<script>
    var kept = [];
    document.addEventListener('submit', function (event) {
      event.preventDefault();
      kept.push(new URLSearchParams(new FormData(event.target, event.submitter)).toString());
    });
    document.addEventListener('click', function (event) {
      if (event.target.matches('[data-lx-save]')) kept.push('wish');
    });
  </script></body>`);
  page.close();
  const kept = () => (frame.contentWindow as unknown as { kept: string[] }).kept;
  // The submitter is held with its form, which is why by=me comes through. The replay follows the
  // order of the first presses.
  await expect.poll(kept).toEqual(['who=Ada&by=me', 'wish']);
  // The holding listeners are gone after the replay, so this round reaches the page directly and
  // adds two entries to the two from before.
  press();
  expect(kept()).toHaveLength(4);
  frame.remove();
  expect(earlyAnswers('<p>Only words</p>')).toBe('');
});

test('a script that doesn’t arrive is asked for again, and what is sent meanwhile waits for it', async () => {
  const frame = document.createElement('iframe');
  document.body.append(frame);
  onTestFinished(() => frame.remove());
  const page = frame.contentDocument!;
  const view = frame.contentWindow as unknown as Window & { line: string; sent: string[] };
  const form = '<form><input name="who" value="Ada"><button>Send</button></form>';
  const away = '<form action="https://elsewhere.test/" target="away"><button>Pay</button></form>';
  page.open();
  // The parser sets src as an attribute and bypasses this setter, so only the retries go through
  // it.
  page.write(`<html lang="de"><head>${earlyAnswers(`<html lang="de">${form}`)}
    <script>
      // The line is bad until it says something else.
      var line = 'bad', sent = [];
      var own = Object.getOwnPropertyDescriptor(HTMLScriptElement.prototype, 'src');
      Object.defineProperty(HTMLScriptElement.prototype, 'src', { get: own.get, set: function (address) {
        own.set.call(this, line === 'bad' ? address : 'data:text/javascript,LXReactiveRuntime = { boot(to) { sent.push(to) } }');
      } });
    </script>
    <script src="http://127.0.0.1:1/static/lx-reactive-runtime.js"></script></head><body>${form}${away}
    <script>const source = 'quiz'; LXReactiveRuntime.boot(source);</script>
    <script>
      document.addEventListener('submit', function (event) {
        event.preventDefault();
        sent.push(new URLSearchParams(new FormData(event.target)).toString() || 'away');
      });
    </script></body>`);
  page.close();
  // The failing script blocks the parser, so the buttons in the body arrive only once it has given
  // up.
  await expect.poll(() => page.querySelectorAll('button').length).toBe(2);
  const [send, pay] = page.querySelectorAll('button');
  const said = () => page.querySelector('[role=status]')?.textContent;
  send!.click();
  await expect.poll(said, { timeout: 5000 }).toContain('Bitte noch einmal versuchen');
  pay!.click();
  expect(view.sent).toEqual(['away']);
  // Changed answers are sent with the next press alone.
  page.querySelector('input')!.dispatchEvent(new Event('input', { bubbles: true }));
  expect(said()).toBeUndefined();
  send!.click();
  view.line = 'good';
  // The runtime is booted before the held presses are let go, so quiz comes ahead of the answers.
  // The waits between retries double, hence the long timeout.
  await expect.poll(() => view.sent, { timeout: 10_000 }).toEqual(['away', 'quiz', 'who=Ada']);
  expect(said()).toBeUndefined();
});
