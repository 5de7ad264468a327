import { expect, test } from 'vitest';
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
  await expect.poll(kept).toEqual(['who=Ada&by=me', 'wish']);
  press();
  expect(kept()).toHaveLength(4);
  frame.remove();
  expect(earlyAnswers('<p>Only words</p>')).toBe('');
});
