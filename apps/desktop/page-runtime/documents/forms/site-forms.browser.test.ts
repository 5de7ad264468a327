// What visitors of a published page hear when they send a form that nobody has built here.
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { installFileNote } from './file-note.ts';
import { installSiteForms } from './site-forms.ts';

let kept: Record<string, unknown>[];
let status: number;
let isInstalled = false;

beforeEach(() => {
  [kept, status] = [[], 201];
  if (!isInstalled) {
    installSiteForms({
      async keep(entry) {
        kept.push(entry as Record<string, unknown>);
        if (status !== 201) throw Object.assign(new Error(), { status });
      },
    });
    installFileNote();
  }
  isInstalled = true;
});

const answers = () => kept.map(({ responses }) => ({ ...(responses as object) }));
const said = () => document.querySelector('[role=status]')?.textContent;

function show(form: string): HTMLFormElement {
  document.body.innerHTML = form;
  return document.querySelector('form')!;
}

test('a plain form is sent as one entry, also again, and says what has become of it', async () => {
  const form = show(`<form action="/send.php" method="post" lang="en"><input id="mail" type="email">
    <button name="coming" value="yes">Yes</button><button name="coming" value="no">No</button></form>`);
  const [yes, no] = form.querySelectorAll('button');
  const field = form.querySelector('input')!;
  field.value = 'a@x.test';
  status = 500;
  yes!.click();
  await vi.waitFor(() => expect(said()).toContain('try again'));
  expect(field.value).toBe('a@x.test');
  status = 201;
  yes!.click();
  await vi.waitFor(() => expect(said()).toBe('Sent. Thank you!'));
  expect(field.value).toBe('');
  expect(kept[1]).toEqual(kept[0]);
  field.value = 'b@x.test';
  no!.click();
  await vi.waitFor(() => expect(kept).toHaveLength(3));
  expect(answers().slice(1)).toEqual([
    { coming: 'yes', mail: 'a@x.test' },
    { coming: 'no', mail: 'b@x.test' },
  ]);
  expect(kept[2]!.entryId).not.toBe(kept[1]!.entryId);
});

test('where everybody gives the same answer, each is kept, also once the computer’s clock was put back', async () => {
  const form = show('<form><select name="day"><option>Monday</option></select><button>Send</button></form>');
  const before = kept.length;
  const now = Date.now();
  const clock = vi.spyOn(Date, 'now').mockReturnValue(now);
  onTestFinished(() => clock.mockRestore());
  form.querySelector('button')!.click();
  await vi.waitFor(() => expect(said()).toBe('Sent. Thank you!'));
  form.querySelector('button')!.click();
  clock.mockReturnValue(now - 3600_000);
  form.querySelector('button')!.click();
  await vi.waitFor(() => expect(kept).toHaveLength(before + 2));
});

test.each([
  ['a form whose page only thanks', '<form><input name="e-mail" value="Ada"><button></button></form>', 1],
  [
    'a diary',
    '<form><textarea name="today"></textarea><input name="name" value="Ada"><button></button></form>',
    0,
  ],
  ['what a page counts', '<form><input name="salary" value="100"><button></button></form>', 0],
])('%s: %s is kept %d times', async (_, html, times) => {
  const form = show(html);
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    form.reset();
    form.querySelector('input')!.value = '';
  });
  form.querySelector('button')!.click();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(answers()).toEqual(times ? [{ 'e-mail': 'Ada' }] : []);
  expect(said()).toBeUndefined();
});

test('whoever presses once more, and is heard then, is thanked alone', async () => {
  const form = show('<form lang="en"><input type="email" value=""><button></button></form>');
  const field = form.querySelector('input')!;
  field.value = 'ada@x.test';
  form.addEventListener('submit', (event) => event.preventDefault());
  for (status of [500, 201]) {
    form.querySelector('button')!.click();
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  // By now, its script has heard that all went well.
  form.reset();
  await new Promise((resolve) => setTimeout(resolve, 2100));
  expect([kept.length, field.value, said()]).toEqual([2, '', undefined]);
});

test.each([
  ['is emptied', (form: HTMLFormElement) => form.reset()],
  ['is hidden', (form: HTMLFormElement) => form.toggleAttribute('hidden', true)],
  ['makes room for the thanks', (form: HTMLFormElement) => form.replaceWith('Thank you!')],
  ['had a mistake in it, and stays', null],
])(
  'answers that don’t arrive are said to visitors whom the page has thanked: the form %s',
  async (_, thank) => {
    const form = show(
      '<main lang="en"><form><input type="email"><input type="checkbox" checked><select><option>1<option>2</select><button></form></main>',
    );
    const [field, box] = form.querySelectorAll('input');
    const choice = form.querySelector('select')!;
    box!.checked = false;
    [field!.value, choice.value] = ['ada@x.test', '2'];
    form.addEventListener('submit', (event) => {
      event.preventDefault();
      thank?.(form);
    });
    status = 500;
    form.querySelector('button')!.click();
    if (thank) await vi.waitFor(() => expect(said()).toContain('try again'));
    else await new Promise((resolve) => setTimeout(resolve, 50));
    expect([kept.length, field!.value, choice.value, box!.checked]).toEqual([1, 'ada@x.test', '2', false]);
    const line = document.querySelector('[role=status]');
    expect(line?.checkVisibility()).toBe(thank ? true : undefined);
  },
);

test('a form that a script of the page sends is kept once', async () => {
  const form = show(
    '<form action="/send.php" method="post"><input name="who" value="Ada"><button></button></form>',
  );
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    form.submit();
  });
  form.querySelector('button')!.click();
  await vi.waitFor(() => expect(said()).toBe('Sent. Thank you!'));
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(answers()).toEqual([{ who: 'Ada' }]);
});

test('what a page has found a mistake in is the same answer once that is put right', async () => {
  const form = show('<form><input type="email" value="ada@x"><button></button></form>');
  const field = form.querySelector('input')!;
  form.noValidate = true;
  form.addEventListener('submit', (event) => field.value.endsWith('.test') || event.preventDefault());
  form.querySelector('button')!.click();
  await vi.waitFor(() => expect(kept).toHaveLength(1));
  await new Promise((resolve) => setTimeout(resolve));
  field.value = 'ada@x.test';
  form.querySelector('button')!.click();
  await vi.waitFor(() => expect(kept).toHaveLength(2));
  expect(kept[1]).toMatchObject({ entryId: kept[0]!.entryId, revision: 2 });
});

test.each([
  ['a search', '<form><input name="q" value="tea"><button></button></form>', true],
  [
    'the search of a form that can also be sent',
    '<form method="post"><input name="q" value="tea"><button formmethod="get"></button></form>',
    true,
  ],
  ['a poll', '<form><input type="radio" name="day" value="Monday" checked><button></button></form>', false],
])('%s is left to the page: %s, %s', async (_, html, isLeft) => {
  const form = show(html);
  let isStopped: boolean | undefined;
  const stop = (event: Event) => {
    isStopped = event.defaultPrevented;
    event.preventDefault();
  };
  addEventListener('submit', stop, { once: true });
  form.querySelector('button')!.click();
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect([isStopped, answers()]).toEqual([!isLeft, isLeft ? [] : [{ day: 'Monday' }]]);
});

test('whoever chooses a file hears that only its name is sent', async () => {
  const form = show('<form lang="de"><input type="file" name="cv"><button>Senden</button></form>');
  const field = form.querySelector('input')!;
  const chosen = new DataTransfer();
  chosen.items.add(new File(['abcd'], 'cv.pdf', { type: 'application/pdf' }));
  field.files = chosen.files;
  field.dispatchEvent(new Event('change', { bubbles: true }));
  expect(said()).toContain('Nur der Name');
  form.querySelector('button')!.click();
  await vi.waitFor(() => expect(kept).toHaveLength(1));
  expect(answers()).toEqual([{ cv: { fileName: 'cv.pdf', fileSize: 4, fileType: 'application/pdf' } }]);
});
