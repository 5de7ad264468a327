/*
 * Tries the form tools in a real browser: tests write a page, act on it by toolbar commands, keys
 * and clicks, and compare the markup and the messages posted to the host. `page.hear` plays the
 * host's side, `page.posted` holds what the page said. The tests share one document and the
 * listeners that the first `open` installs. Upkeep runs a moment after a change, so tests poll for
 * its result, or wait for it before they copy something, since an original that has only just come
 * would count as new as well. Others call single functions on markup written straight into the
 * body.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { performRedo, performUndo } from '../../core/history/undo-history.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { paste } from '../../editing/clipboard/test-clipboard.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { openPage, type WrittenPage } from '../../editing/written-page.ts';
import { optionsNamed, writeChoiceOptions } from './choice-options.ts';
import { connectCopiedForms } from './copied-forms.ts';
import { adoptDeclaredForms } from './declared-forms.ts';
import { inputAreaOf, readChoiceOptions, wrapFormInputArea } from './field-markup.ts';
import { __slugifyFieldId, columnNameFrom, valueTypeOf } from './field-names.ts';
import { __applyChoiceRequired } from './required-mark.ts';
import { startForms } from './start-forms.ts';
import { answersOf } from './submit-capture.ts';
import { createThankYouPage, framePagePath, thankYouPageHtml } from './thank-you-page.ts';
import { formBuilder, reconcileReactiveForm } from './wiring.ts';

/**
 * Lives for the whole file, not for one test: the listeners sit on the document and survive a
 * change of its content, so starting twice would make them answer twice.
 */
let isStarted = false;

/**
 * The first page is written before the forms are started; later pages rely on what that one start
 * installed. Tests that write `document.body.innerHTML` themselves skip all this.
 */
function open(inner: string): WrittenPage {
  const page = openPage(inner);
  if (!isStarted) startForms();
  isStarted = true;
  // The data runtime has tests of its own.
  document.head.innerHTML += '<script src="/static/lx-reactive-runtime.js" type="text/plain"></script>';
  return page;
}

/** What comes later is no part of the page as it was. */
const untilLookedAfter = () => new Promise((resolve) => setTimeout(resolve, 400));
/**
 * Looked up anew on each call, because undo, redo and a new page can put another element in its
 * place. With several forms it is the first in the document.
 */
const form = () => document.querySelector('form')!;
const requests = (page: WrittenPage) =>
  page.posted.filter(({ channel }) => channel === 'form:mint-request').map(({ payload }) => payload);
const WIRED = { writeKey: 'lk_0123456789', datasetId: 'lds_abcdef', writeKeyId: 'lwk_abcdef' };

// Clears the script that `open` adds to the head, which would otherwise pile up from test to test.
// The body is replaced by each test itself.
beforeEach(() => {
  document.head.innerHTML = '';
});

// Accents fall away because NFD splits "ă" into "a" and a mark; "Đ" has no such parts and is
// replaced by hand. In the last case 39 letters and " y" give a slug of 41 characters; the cut at
// 40 leaves an underscore at the end, and dropping it leaves 39.
test.each([
  ['Email Address', 'email_address'],
  ['Năm sinh', 'nam_sinh'],
  ['Đà Nẵng', 'da_nang'],
  ['2024 budget', 'f_2024_budget'],
  ['?!', ''],
  ['x'.repeat(45), 'x'.repeat(40)],
  [`${'x'.repeat(39)} y`, 'x'.repeat(39)],
])('answers to %j are kept under %j', (label, name) => {
  expect(columnNameFrom(label)).toBe(name);
});

// The second long name is cut to 38 characters to make room for "_2", so it is 40 long again.
// Names are taken simply by calling, since the function adds its result to `taken`.
test('names that are taken get a number, also when they are as long as they may be', () => {
  const taken = new Set<string>();
  const names = ['Email', 'Email', 'x'.repeat(50), 'x'.repeat(50)].map((label) =>
    __slugifyFieldId(label, '', taken),
  );
  expect(names).toEqual(['email', 'email_2', 'x'.repeat(40), `${'x'.repeat(38)}_2`]);
  // Accents are not folded here, so "ă" turns into an underscore where `columnNameFrom` would give
  // "nam_sinh". A label of which nothing is left takes the fallback.
  expect(__slugifyFieldId('Năm sinh', '', taken)).toBe('n_m_sinh');
  expect(__slugifyFieldId('…', 'field_abcde', taken)).toBe('field_abcde');
});

// A single box is a yes or no; two are a choice and answer with text. A number field counts as a
// number only while no other kind of control stands beside it, as the case with the select shows.
test.each([
  ['<input type="checkbox">', 'boolean'],
  ['<input type="checkbox"><input type="checkbox">', 'string'],
  ['<input type="number">', 'number'],
  ['<input type="number"><select></select>', 'string'],
  ['<input type="radio">', 'string'],
])('%s answers with a %s', (controls, type) => {
  document.body.innerHTML = `<div>${controls}</div>`;
  expect(valueTypeOf(document.querySelector('div')!)).toBe(type);
});

const OPTIONS = ['Small', 'Medium'].map(
  (size) => `<label><input type="radio" name="s"> <span>${size}</span></label>`,
);

test.each([
  ['an option', `<form><div>${OPTIONS.join(' ')}</div></form>`, 'span'],
  [
    'an option on a line of its own',
    `<style>label { display: flex }</style><form>${OPTIONS.join(' ')}</form>`,
    'span',
  ],
  ['the label of a field', '<form><p>Name</p><div><input type="date"></div><p>Next</p></form>', 'p'],
  ['a label around its field', '<form><label>Name <input></label> <label>Next <input></label></form>', 'label'],
])('who writes over %s keeps all fields', async (_, html, label) => {
  // Both ways of writing over a line are tried, each on a fresh page: letters that replace the
  // selection, and deleting it.
  for (const keys of ['New', '{Backspace}']) {
    const page = open(`<p>a^</p>${html}<p>b</p>`);
    const count = page.tab.querySelectorAll('input').length;
    // Three clicks select a whole line, and such a selection can reach to the start of the next
    // block. The controls at its edges are what could get lost, so they are counted before and
    // after.
    await userEvent.tripleClick(page.tab.querySelector(`form ${label}`)!, { position: { x: 8, y: 8 } });
    await userEvent.keyboard(keys);
    expect(page.tab.querySelectorAll('input')).toHaveLength(count);
    const line = page.tab.querySelector('form :is(label, p)')!;
    expect(line.textContent!.trim()).toBe(keys === 'New' ? 'New' : '');
  }
});

test.each(['', 'contenteditable="false"'])(
  'who presses the words of a quiz writes there, also when it was closed: "%s"',
  async (closed) => {
    const page = open(
      `<p>a^</p><section data-lx-object ${closed}><form data-lx-quiz="q"><fieldset data-lx-q>
      <legend><span class="n">1.</span><span data-lx-prompt>Which size?</span></legend>
      ${OPTIONS.join('<br>')}</fieldset></form></section><p>b</p>`,
    );
    const [small] = page.tab.querySelectorAll('input');
    // In a closed object the words cannot be written at first. Two presses open them and select
    // the word that was hit; from there on both cases run alike.
    if (closed) {
      await userEvent.dblClick(page.tab.querySelector('[data-lx-prompt]')!, { position: { x: 8, y: 8 } });
      expect(getSelection()!.toString()).toBe('Which');
    }
    // A press on the words of an option sets the caret and must not choose it, which the unchecked
    // radio proves below. A press on the radio itself still does.
    await userEvent.click(page.tab.querySelector('label span')!);
    await userEvent.keyboard('{End}er');
    expect(small!.parentElement!.textContent!.trim()).toBe('Smaller');
    expect(small!.checked).toBe(false);
    await userEvent.tripleClick(page.tab.querySelector('[data-lx-prompt]')!);
    await userEvent.keyboard('How big?');
    // The number "1." stands in the legend beside the prompt, not in it, so writing over the
    // prompt must leave it there.
    expect(page.tab.querySelector('legend')!.textContent).toBe('1.How big?');
    expect(page.tab.querySelector('[data-lx-prompt]')!.textContent).toBe('How big?');
    expect(page.tab.querySelectorAll('label')).toHaveLength(2);
    await userEvent.click(small!);
    expect(small!.checked).toBe(true);
  },
);

test('who deletes the end of one question with the beginning of the next deletes both', async () => {
  const question = (words: string, option: string) =>
    `<fieldset data-lx-q><legend><span data-lx-prompt>${words}</span></legend><label><input type="radio"><span>${option}</span></label></fieldset>`;
  const page = open(
    `<p>a^</p><form data-lx-quiz="q">${question('One?', 'Small')}${question('Two?', 'Red')}</form>`,
  );
  const [small, red] = page.tab.querySelectorAll('label span');
  // From behind "Sm" to behind "R": what remains is "Sm" and "ed", joined in the first question.
  // "Two?" lies between them and goes with its fieldset.
  getSelection()!.setBaseAndExtent(small!.firstChild!, 2, red!.firstChild!, 1);
  await userEvent.keyboard('{Backspace}');
  expect(page.tab.querySelector('form')!.textContent).toBe('One?Smed');
});

test('three clicks on a choice open its dialog, which has the keyboard', async () => {
  const page = open(
    `<p>a^</p><form><div class="veska-rune-form-group"><p>Size</p><div class="veska-rune-form-input">${OPTIONS.join(' ')}</div></div></form>`,
  );
  // The second press already opens the dialog, and the third still lands on the page. The letters
  // typed next have to arrive in the dialog's first field, not in the option.
  await userEvent.tripleClick(page.tab.querySelector('form span')!, { position: { x: 8, y: 8 } });
  await userEvent.keyboard('New');
  expect(document.querySelector<HTMLInputElement>('.lxk-sheet input')!.value).toContain('New');
  expect(page.tab.querySelector('form')!.textContent).toBe('Size Small  Medium');
  // Closes the dialog, so that it does not stay open over the page of the next test.
  await userEvent.keyboard('{Escape}');
});

test('a declared form is taken in with names for its fields; one that takes files stays as it is', () => {
  open(`<form data-lx-form="Contact" action="/a" method="post">
      <label>Năm sinh <input></label>
      <div><label><input type="radio" name="size"> S</label></div><div><label><input type="radio" name="size"> L</label></div>
      <button>Send</button></form>
    <form data-lx-form="Contact"><input name="a"></form>
    <form data-lx-form="Papers" action="/b"><input type="file"><input name="a"></form>
    <form data-lx-form="Quiz" data-lx-quiz="Quiz"><input name="a"></form>`);
  // Only the two forms called Contact are taken, the second under "contact_2" because the name is
  // gone. The one with a file field keeps its `action`, and the quiz is left alone.
  const adopted = adoptDeclaredForms([document.body], document, formBuilder);
  expect(adopted.map((each) => each.dataset.lxFormAlias)).toEqual(['contact', 'contact_2']);
  expect(adopted[0]!.getAttributeNames()).not.toContain('action');
  // The label gives the first field its name, with accents folded. The radios stand in separate
  // blocks but share a name, so they stay one question, and each gets its words as its value.
  expect([...adopted[0]!.querySelectorAll('input')].map(({ name, value }) => [name, value])).toEqual([
    ['nam_sinh', ''],
    ['size', 'S'],
    ['size', 'L'],
  ]);
  expect(document.querySelector('[data-lx-form="Papers"]')!.getAttribute('action')).toBe('/b');

  // A page with a script that already boots the runtime is not adopted at all. The spaces around
  // the dot show that the call is recognised also when it is written loosely; the type keeps the
  // browser from running it.
  open('<form data-lx-form="Contact"><input name="a"></form>');
  document.body.insertAdjacentHTML(
    'beforeend',
    '<script type="text/plain">LXReactiveRuntime . boot({})</script>',
  );
  expect(adoptDeclaredForms([document.body], document, formBuilder)).toEqual([]);
});

test('a field joins the form that the person is in, is named by its question, and goes with an undo', async () => {
  const page = open('<p>one^</p><p>two</p>');
  applyToolbarAction({ command: 'insertInput' });
  await userEvent.keyboard('Your name');
  applyToolbarAction({ command: 'insertRadio' });
  await userEvent.keyboard('Which day?');
  // Leaves the question, so that the field can get its name from the finished words. The names
  // come with the delayed look, hence the polling.
  getSelection()!.collapse(page.tab.lastElementChild, 0);
  const ids = () =>
    [...form().querySelectorAll('[data-lx-field-id]')].map((el) => el.getAttribute('data-lx-field-id'));
  await expect.poll(ids).toEqual(['your_name', 'which_day']);
  expect(document.querySelectorAll('form')).toHaveLength(1);
  expect(requests(page).at(-1)).toMatchObject({
    fields: [
      { name: 'your_name', type: 'string', required: false },
      { name: 'which_day', type: 'string', required: false },
    ],
  });

  // Words that were typed slowly go in several steps.
  const isUndone = () => page.shown().replace('^', '') === '<p>one</p><p>two</p>';
  // The number of undo steps depends on how fast the keys came, so they are counted, with 30 as a
  // limit against an endless loop. The same number of redos then leads back.
  let steps = 0;
  for (; !isUndone() && steps < 30; steps++) performUndo();
  expect(isUndone()).toBe(true);
  for (; steps > 0; steps--) performRedo();
  // Their answers go on in the same place.
  expect(ids()).toEqual(['your_name', 'which_day']);
});

test('whoever is in a field has the next one behind it, whatever was selected before', async () => {
  open('<p>one^</p>');
  for (const question of ['Name', 'Wishes']) {
    applyToolbarAction({ command: 'insertInput' });
    await userEvent.keyboard(question);
  }
  const questions = () => [...form().querySelectorAll('label')];
  // Selects the first question but puts the focus in the second field. The new one has to land
  // behind the second, so the focus outweighs the older selection.
  selectElementForEdit(questions()[0]!);
  form().querySelectorAll('input')[1]!.focus();
  applyToolbarAction({ command: 'insertInput' });
  await userEvent.keyboard('Guests');
  expect(questions().map((one) => one.textContent)).toEqual(['Name', 'Wishes', 'Guests']);
});

test('a question is saved with its name also while the person is still in it', async () => {
  const page = open('<p>one^</p>');
  applyToolbarAction({ command: 'insertInput' });
  await userEvent.keyboard('Allergies');
  // The host asks for unfinished typing before it saves. The name has to be there directly after
  // the message, without the usual wait, and the caret must stay in the form.
  page.hear('typing:flush', { id: 'update' });
  expect(form().querySelector('[data-lx-field-id]')!.getAttribute('data-lx-field-id')).toBe('allergies');
  expect(form().contains(getSelection()!.anchorNode)).toBe(true);
});

test('the shell’s key goes to the button and back to the shell; a failure says so and can be tried again', async () => {
  const page = open('<form id="Contact Us!"><input aria-label="Mail"><button>Send</button></form>');
  // The form's id becomes its alias, "Contact Us!" to "contact_us", and the field is named by its
  // aria-label. Until a key arrives the button carries "pending".
  expect(reconcileReactiveForm(form())).toBe(true);
  const [request] = requests(page);
  expect(request).toMatchObject({ formId: 'contact_us', fields: [{ name: 'mail' }] });
  const button = form().querySelector('[data-lx-save]')!;
  expect(button.getAttribute('data-lx-write-target')).toBe('pending');

  // An answer without a key, followed by a failure, leaves a chip with a button in the form.
  // Pressing it sends a second request and takes the chip away.
  page.hear('form:wire', { formId: 'contact_us' });
  page.hear('form:wire-failed', { formId: 'contact_us', error: 'offline' });
  form().querySelector<HTMLElement>('[data-lx-mint-chip] button')!.click();
  expect(requests(page)).toHaveLength(2);
  expect(form().querySelector('[data-lx-mint-chip]')).toBeNull();

  page.hear('form:wire', { formId: 'contact_us', ...WIRED });
  expect(button.getAttribute('data-lx-write-target')).toBe(WIRED.writeKey);
  const report = page.posted.findLast(({ channel }) => channel === 'content-changed')!.payload;
  // The three changes are reported in this order: dataset, key id, write key. The array has to
  // match in length too, so a further change in the report would fail here.
  expect(report).toMatchObject({
    machine: true,
    attributeOps: [{ value: WIRED.datasetId }, { value: WIRED.writeKeyId }, { value: WIRED.writeKey }],
  });

  // Once connected, Enter in a field must not set off the browser's own submit, which would leave
  // the page.
  const sent = vi.fn((event: Event) => event.preventDefault());
  form().addEventListener('submit', sent);
  form().querySelector('input')!.focus();
  await userEvent.keyboard('{Enter}');
  expect(sent).not.toHaveBeenCalled();

  // A file field undoes the connection: reconciling returns false, takes its attributes off again
  // and gives the button back its type, so that the form sends in the ordinary way.
  form().insertAdjacentHTML('beforeend', '<input type="file">');
  expect(reconcileReactiveForm(form())).toBe(false);
  expect(form().outerHTML).not.toMatch(/data-lx-(?:save|model|reactive|enter)/);
  expect(button.getAttribute('type')).toBe('submit');
});

// An option without a value answers with its words. For a radio this matters because the browser
// would report "on" for each of them.
test.each([
  [
    '<select><option>Other</option><optgroup label="Fruit"><option value="a">Apple</option></optgroup></select>',
    [
      { label: 'Other', value: 'Other', group: null },
      { label: 'Apple', value: 'a', group: 'Fruit' },
    ],
  ],
  [
    '<label><input type="radio"> <span>Yes</span></label><label><input type="radio" value="n"> <span>No</span></label>',
    [
      { label: 'Yes', value: 'Yes', group: null },
      { label: 'No', value: 'n', group: null },
    ],
  ],
])('options are read, and those that stay keep their values when others change: %s', (controls, options) => {
  document.body.innerHTML = `<div class="veska-rune-form-group"><p>Question</p><br>${controls}</div>`;
  const group = document.querySelector('.veska-rune-form-group')!;
  // The first call wraps and says so, the second finds nothing to do. The question and its line
  // break stay outside the new area.
  expect(wrapFormInputArea(group)).toBe(true);
  expect(wrapFormInputArea(group)).toBe(false);
  expect([...group.children].map(({ localName }) => localName)).toEqual(['p', 'br', 'div']);
  const area = inputAreaOf(group)!;
  expect(readChoiceOptions(area)).toEqual(options);
  // The first option is replaced and gets its new words as value. The second is recognised by its
  // label and keeps the value it had, "a" or "n", under which answers may already be stored.
  writeChoiceOptions(area, optionsNamed(area, ['New', options[1]!.label]));
  expect(readChoiceOptions(area)).toMatchObject([{ label: 'New', value: 'New' }, options[1]!]);
});

test('a required set of boxes has one mark, and none when it is optional again', () => {
  document.body.innerHTML = `<div class="veska-rune-form-group"><p>Which?</p><div class="veska-rune-form-input">
    <label><input type="checkbox"></label><label><input type="checkbox"></label></div></div>`;
  const group = document.querySelector('.veska-rune-form-group')!;
  // Called twice on purpose: the mark must not double. The attribute sits on both boxes, although
  // one ticked box is enough when the form is sent.
  __applyChoiceRequired(group, true);
  __applyChoiceRequired(group, true);
  expect(group.querySelectorAll('input:required')).toHaveLength(2);
  expect(group.querySelector('p')!.textContent).toBe('Which? *');
  __applyChoiceRequired(group, false);
  expect([group.querySelector(':required'), group.querySelector('p')!.textContent]).toEqual([null, 'Which?']);
});

// A field named "elements" hides the form's own property of that name, and "constructor" exists on
// ordinary objects, so careless lookups would go wrong on both. Boxes that share a name give a
// list, a box alone gives true or false.
test('what a form was sent with: lists, boxes, odd names, and no passwords', () => {
  document.body.innerHTML = `<form><input name="constructor" value="x"><input name="elements" value="y">
    <input type="checkbox" name="topics" value="a" checked><input type="checkbox" name="topics" value="b" checked>
    <input type="checkbox" name="yes" checked><input type="checkbox" name="news"><input type="password" name="word" value="z">
    </form>`;
  // Spread into a plain object, so that only the answers themselves are compared and not the
  // prototype of what holds them.
  expect({ ...answersOf(form()) }).toEqual({
    constructor: 'x',
    elements: 'y',
    topics: ['a', 'b'],
    yes: true,
    news: false,
  });
});

test('of a page that was written elsewhere, fields without names are answers, and so is the button that was chosen', () => {
  document.body.innerHTML = `<form><input id="mail" value="a@x"><label>Your name <input value="Ada"></label>
    <input type="password" id="word" value="z"><button name="coming" value="yes"></button><button name="coming" value="no"></button></form>`;
  const [, no] = form().querySelectorAll('button');
  // Without a name the id serves, and without that the words of the label. The password is left
  // out here too. The button counts because it is handed in as the one pressed.
  expect({ ...answersOf(form(), no) }).toEqual({ coming: 'no', mail: 'a@x', 'Your name': 'Ada' });
  // With its partner gone, the remaining button is no longer a choice between several, and so it
  // gives no answer even when it is the one pressed.
  no!.remove();
  expect(answersOf(form(), form().querySelector('button'))).not.toHaveProperty('coming');
});

test('the thank-you page is made beside the page with the form', async () => {
  // The path is decoded, so "%20" becomes a space. A preview address without a folder and one that
  // is no HTML page both give null.
  expect(framePagePath('/api/v1/files/ws/Reports/Q1%20plan.html')).toBe('ws/Reports/Q1 plan.html');
  expect(framePagePath('/api/v1/preview/plan.html')).toBeNull();
  expect(framePagePath('/api/v1/preview/ws/plan.pdf')).toBeNull();
  const words = { lang: 'en', dir: 'ltr', title: '<b>', heading: '"Hi"', body: 'a & b' };
  const html = thankYouPageHtml(words);
  expect(html).toContain('<title>&lt;b&gt;</title>');

  const sent: [string, Record<string, unknown>][] = [];
  // Served in turn to the two calls: first the new file, then its content. The name in the first
  // reply differs from the one asked for, as if that had been taken.
  const answers = [
    Response.json({ filePath: 'ws/Reports/thank-you-Q1 plan 2.html' }),
    new Response('', { status: 409 }),
  ];
  vi.stubGlobal('fetch', async (address: string, { body }: { body: string }) => {
    sent.push([address, JSON.parse(body)]);
    return answers.shift();
  });
  // The content has to go to the path from the reply, "thank-you-Q1 plan 2.html", not to the name
  // that was requested; otherwise it would overwrite another page. A refused write is passed on as
  // an error with its status.
  await expect(createThankYouPage({ pagePath: 'ws/Reports/Q1 plan.html', html })).rejects.toThrow('write 409');
  vi.unstubAllGlobals();
  expect(sent).toEqual([
    ['/api/v1/files', { folderPath: 'ws/Reports', fileName: 'thank-you-Q1 plan.html', ensureUnique: true }],
    ['/api/v1/files/ws%2FReports%2Fthank-you-Q1%20plan%202.html', { content: html }],
  ]);
});

test('a field joins the form of the object that is selected, also one that has just been made', async () => {
  open(
    `<p>one</p><section data-lx-object contenteditable="false"><form data-lx-quiz="quiz_1"><button>Submit</button></form></section>`,
  );
  // The object is closed to writing and only selected, with no caret inside. The field must still
  // join its form instead of getting a second one.
  selectElementForEdit(form().parentElement!);
  applyToolbarAction({ command: 'insertInput' });
  await userEvent.keyboard('Full name');
  expect(form().querySelector('label')!.textContent).toBe('Full name');
  expect(document.querySelectorAll('form')).toHaveLength(1);
});

test('a field that is put into a quiz gets a name, and the quiz stays one', async () => {
  const page = open(`<form data-lx-quiz="quiz_1"><fieldset data-lx-q><legend>One?^</legend>
    <label><input type="radio" name="q1" value="A" data-correct> A</label></fieldset><button>Submit</button></form>`);
  applyToolbarAction({ command: 'insertInput' });
  await userEvent.keyboard('Full name');
  getSelection()!.collapse(document.querySelector('legend'), 0);
  // The new field gets a name from its question while "q1" keeps its own. The quiz gains no second
  // button, no binding, and no key is asked for.
  await vi.waitFor(() =>
    expect([...form().querySelectorAll('input')].map(({ name }) => name)).toEqual(['q1', 'full_name']),
  );
  expect(form().querySelectorAll('button')).toHaveLength(1);
  expect(form().querySelector('[data-lx-model], [data-lx-save]')).toBeNull();
  expect(requests(page)).toEqual([]);
});

test('the question of a field that is put into a quiz of a document is written where it stands', async () => {
  open(`<article data-lx-visual="doc@v1" data-lx-doc><section data-lx-doc-tab><h1>Colours</h1><section data-lx-object data-lx-element="quiz">
    <form data-lx-quiz="quiz_1"><fieldset data-lx-q><legend><span data-lx-prompt>One?^</span></legend>
    <label><input type="radio" name="q1" value="A"> <span>A</span></label></fieldset><button>Submit</button></form></section></section></article>`);
  applyToolbarAction({ command: 'insertInput' });
  // The caret was in the prompt of the first question. The words must go to the label of the new
  // field and not to where the caret stood before.
  await userEvent.keyboard('Your name');
  expect(document.querySelector('.veska-rune-form-group label')!.textContent).toBe('Your name');
});

test('a copied question has an answer of its own, wherever it is put; a copied option belongs to its question', async () => {
  const radio = (name: string, value: string) =>
    `<label><input type="radio" name="${name}" value="${value}"> <span>${value}</span></label>`;
  const question = (name: string) =>
    `<fieldset data-lx-q><legend>${name}?</legend>${radio(name, 'A')}${radio(name, 'B')}</fieldset>`;
  open(`<form data-lx-quiz="quiz_1">${question('q1')}${question('q2')}</form><p>^a</p>`);
  const names = () => [...form().querySelectorAll('input')].map(({ name }) => name).join(' ');
  const [first, second] = form().querySelectorAll('fieldset');
  applyToolbarAction({ command: 'duplicateElement', value: 'fieldset' });
  await vi.waitFor(() => expect(names()).toBe('q1 q1 q1_2 q1_2 q2 q2'));
  // In front of its original, too, which keeps the answers that it has.
  first!.before(first!.cloneNode(true));
  await vi.waitFor(() => expect(names()).toBe('q1_3 q1_3 q1 q1 q1_2 q1_2 q2 q2'));
  // A single option that is put into another question takes that question's name: its radio came
  // with "q1" and ends as "q2".
  second!.append(first!.querySelector('label')!.cloneNode(true));
  await vi.waitFor(() => expect(names()).toBe('q1_3 q1_3 q1 q1 q1_2 q1_2 q2 q2 q2'));
});

test.each(['.column', 'label'])(
  'options that stand in columns stay those of their question when a %s of them is put back',
  async (part) => {
    const column = (...values: string[]) =>
      `<div class="column">${values.map((value) => `<label><input type="radio" name="q1" value="${value}"></label>`).join('')}</div>`;
    const options = part === 'label' ? column('A') + column('B') : column('A', 'B') + column('C', 'D');
    open(`<form data-lx-quiz="quiz_1"><fieldset data-lx-q><legend>One?^</legend>${options}</fieldset></form>`);
    // The look at a freshly opened page has to be over first. The wait of 400 ms outlasts the 300
    // ms that upkeep lets pass after the last change.
    await untilLookedAfter();
    const first = form().querySelector(part)!;
    const before = first.nextSibling;
    const place = first.parentNode!;
    first.remove();
    await untilLookedAfter();
    // What is put back arrives as newly added, although it is no copy. Its name is still in use in
    // the other column, and it must keep it all the same, or one question would fall into two.
    place.insertBefore(first, before);
    await untilLookedAfter();
    expect(new Set([...form().querySelectorAll('input')].map(({ name }) => name))).toEqual(new Set(['q1']));
  },
);

test('the boxes of a list stay one question when its options are written anew or put back, and no other box joins them', async () => {
  const box = (name: string, value: string) =>
    `<label><input type="checkbox" name="${name}" value="${value}"> <span>${value}</span></label>`;
  open(
    `<form data-lx-quiz="quiz_1"><p>Days?^</p><div>${box('days', 'Mo')}${box('days', 'Tu')}</div><div>${box('agree', 'yes')}</div></form>`,
  );
  const names = () => [...form().querySelectorAll('input')].map(({ name }) => name).join(' ');
  const [list, alone] = form().querySelectorAll('div');
  await untilLookedAfter();
  // "Mo" stays, the others are new, and all three boxes keep the name of the list. New options
  // must not pass for copied questions.
  writeChoiceOptions(list!, optionsNamed(list!, ['Mo', 'Wednesday', 'Fr']));
  await untilLookedAfter();
  expect(names()).toBe('days days days agree');
  list!.lastElementChild!.remove();
  const last = list!.lastElementChild!;
  last.remove();
  await untilLookedAfter();
  list!.append(last);
  await untilLookedAfter();
  expect(names()).toBe('days days agree');
  // A box that is moved rather than copied keeps its own name, even among the boxes of another
  // question.
  list!.append(alone!.firstElementChild!);
  await untilLookedAfter();
  expect(names()).toBe('days days agree');
  // A copy of a box that stands alone is another question.
  alone!.append(list!.lastElementChild!);
  await untilLookedAfter();
  alone!.append(alone!.firstElementChild!.cloneNode(true));
  await expect.poll(names).toBe('days days agree agree_2');
});

test('a copied choice of a form that is connected is kept for itself, and the first one goes on', async () => {
  open('<p>one^</p>');
  applyToolbarAction({ command: 'insertRadio' });
  await userEvent.keyboard('Which day?');
  getSelection()!.collapse(document.querySelector('p'), 0);
  const ids = () =>
    [...form().querySelectorAll('[data-lx-field-id]')].map((el) => [
      el.getAttribute('data-lx-field-id'),
      ...new Set([...el.querySelectorAll('input')].map(({ name }) => name)),
    ]);
  await expect.poll(ids).toEqual([['which_day', 'which_day']]);
  // By now the first group no longer counts as just added. Without the wait both would be new, and
  // the copy in front could keep the name that belongs to the original.
  await untilLookedAfter();
  const group = form().querySelector('[data-lx-field-id]')!;
  group.before(group.cloneNode(true));
  await expect.poll(ids).toEqual([
    ['which_day_2', 'which_day_2'],
    ['which_day', 'which_day'],
  ]);
});

test('what a copied question asks is kept apart from the answers to a question that is gone', async () => {
  const page = open('<p>one^</p>');
  applyToolbarAction({ command: 'insertInput' });
  await userEvent.keyboard('Main course');
  getSelection()!.collapse(document.querySelector('p'), 0);
  const ids = () =>
    [...form().querySelectorAll('[data-lx-field-id]')].map((el) => el.getAttribute('data-lx-field-id'));
  await expect.poll(ids).toEqual(['main_course']);
  await untilLookedAfter();
  // The host reports "main_course_2" as a name from the past, though no field on the page bears
  // it. The copy therefore skips it and becomes "main_course_3", so that old answers are not mixed
  // with new ones.
  page.hear('form:wire', {
    formId: form().getAttribute('data-lx-form-alias')!,
    ...WIRED,
    past: ['main_course_2'],
  });
  const group = form().querySelector('[data-lx-field-id]')!;
  group.after(group.cloneNode(true));
  await expect.poll(ids).toEqual(['main_course', 'main_course_3']);
});

test('an option that is copied from the right one is another answer', async () => {
  const option = (words: string, right = '') =>
    `<label><input type="radio" name="q1" value="${words}"${right}> <span>${words}</span></label>`;
  open(
    `<form data-lx-quiz="quiz_1"><fieldset data-lx-q><legend>One?^</legend>${option('A')}${option('B', ' data-correct')}</fieldset></form>`,
  );
  const rights = () => [...form().querySelectorAll('input')].map((input) => input.hasAttribute('data-correct'));
  const question = form().querySelector('fieldset')!;
  // Adding "C" rewrites the options but leaves the mark on "B", and the new one comes without it.
  writeChoiceOptions(question, optionsNamed(question, ['A', 'B', 'C']));
  expect(rights()).toEqual([false, true, false]);
  await untilLookedAfter();
  const right = question.querySelectorAll('label')[1]!;
  // The tick is drawn by a style after the words and is no text, so it is read from the computed
  // style.
  const ticks = () =>
    [...question.querySelectorAll('span')].map((words) => getComputedStyle(words, '::after').content);
  expect(ticks()).toEqual(['none', '"✓"', 'none']);
  right.after(right.cloneNode(true));
  await expect.poll(rights).toEqual([false, true, false, false]);
});

// A form with a file field is not connected, so the radios cannot get their name that way. Without
// a shared name that is not empty, each could be chosen at the same time.
test('a choice that is put into a form that takes a file has one answer', () => {
  open('<form><input type="file" name="cv"><p>a^</p><button>Send</button></form>');
  applyToolbarAction({ command: 'insertRadio' });
  const names = [...form().querySelectorAll<HTMLInputElement>('[type=radio]')].map(({ name }) => name);
  expect([names.length, new Set(names).size, names[0] !== '']).toEqual([3, 1, true]);
});

test('a question that is pasted behind its form gets one that sends it, and goes with it when that is undone', async () => {
  const group =
    '<div class="veska-rune-form-group" data-lx-field-id="mail"><p>Mail</p><div class="veska-rune-form-input"><input name="mail"></div></div>';
  const page = open(`<form>${group}</form><p>behind^</p>`);
  // Pasted behind the form, not in it: the question gets a form of its own with a button that
  // sends, and a key is requested for it at once.
  paste({ html: group, own: 'x' });
  const own = () => [...document.querySelectorAll('form')].map((one) => one.querySelectorAll('input').length);
  expect(own()).toEqual([1, 1]);
  const pasted = document.querySelectorAll('form')[1]!;
  expect(pasted.querySelectorAll('[data-lx-save]')).toHaveLength(1);
  expect(requests(page)).toMatchObject([{ fields: [{ name: 'mail' }] }]);
  // One undo has to remove the question together with the form made around it; an empty form or a
  // lone button must not stay behind.
  performUndo();
  expect(own()).toEqual([1]);
  expect(document.querySelectorAll('input, [data-lx-save]')).toHaveLength(1);
  // The same as a whole element.
  applyToolbarAction({ command: 'copyElement', value: '.veska-rune-form-group' });
  applyToolbarAction({ command: 'pasteElement', value: 'form + p' });
  expect(own()).toEqual([1, 1]);
  expect(document.querySelectorAll('form')[1]!.querySelectorAll('[data-lx-save]')).toHaveLength(1);
  // A duplicate stands beside its original, inside the same form, and so makes no further one: the
  // first form has two fields, the second keeps one.
  applyToolbarAction({ command: 'duplicateElement', value: '.veska-rune-form-group' });
  expect(own()).toEqual([2, 1]);
});

test('a quiz that is pasted beside its original is another one, and gets a script of its own', () => {
  const script = (name: string) =>
    `<script>LXReactiveRuntime.boot({lxDataSources:{${name}:{writeKey:"lk_${name}"}}});</script>`;
  const quiz = '<form data-lx-quiz="shore"><h3>Shore</h3><input name="q1"></form>';
  const page = open(`${quiz}${script('shore')}<p>^one</p>${quiz}`);
  const asked = () => page.posted.filter(({ channel }) => channel === 'form:connect');
  const [original, copy] = document.querySelectorAll('form');
  // "shore" is taken by the original, so the copy asks for "shore_2", with the heading as its
  // title. The original's script stands outside its form and the new one goes inside the copy,
  // hence the counts 0 and 1.
  connectCopiedForms([copy!]);
  expect(asked().map(({ payload }) => payload)).toMatchObject([{ name: 'shore_2', title: 'Shore' }]);
  page.hear('form:connected', { name: 'shore_2', script: script('shore_2') });
  expect([original, copy].map((one) => one!.querySelectorAll('script').length)).toEqual([0, 1]);
  expect(page.posted.at(-1)).toMatchObject({ channel: 'content-changed', payload: { machine: true } });
  // Asked again for a form that already has its script, nothing is sent.
  connectCopiedForms([copy!]);
  expect(asked()).toHaveLength(1);
  copy!.after(copy!.cloneNode(true));
  // A copy of the copy brings a script with it that serves another name. It gets a name built on
  // the one it came with, and the markup that goes out is without the script.
  connectCopiedForms([copy!.nextElementSibling as HTMLFormElement]);
  expect(asked()[1]!.payload).toMatchObject({
    name: 'shore_2_2',
    markup: expect.not.stringContaining('script'),
  });
  applyToolbarAction({ command: 'duplicateElement', value: 'form' });
  expect(asked()).toHaveLength(3);
});

test('in the options of a quiz Enter begins the next one, and answers are told by the words that are shown', async () => {
  const page =
    open(`<form data-lx-quiz="quiz_1"><fieldset data-lx-q><legend>One?</legend><label style="display:flex"><input
    type="radio" name="q1" value="Oslo" data-correct> <span>Oslo^</span></label></fieldset></form>`);
  const options = () =>
    [...form().querySelectorAll('input')].map((input) => [
      ...[input.value, input.closest('label')!.textContent.trim(), input.hasAttribute('data-correct')],
    ]);
  // The value follows the words as they are typed: "Oslo" becomes "Oslo!" in both places. The
  // option that Enter begins does not inherit the mark of the right answer.
  await userEvent.keyboard('!{Enter}Bergen');
  expect(options()).toEqual([
    ['Oslo!', 'Oslo!', true],
    ['Bergen', 'Bergen', false],
  ]);
  // Enter opens an empty option and Backspace takes it away again, so the next letter lands at the
  // end of "Bergen".
  await userEvent.keyboard('{Enter}{Backspace}!');
  expect(options()[1]).toEqual(['Bergen!', 'Bergen!', false]);
  expect(page.shown()).toContain('Bergen!^');
  for (let at = 0; at < 8 && options().length > 1; at++) performUndo();
  expect(options()).toHaveLength(1);
});

test.each([
  ['a choice of what the page shows is no answer', 'get', 0],
  ['what a script sends to somebody is one', 'post', 1],
])('%s', (_, method, times) => {
  const page = open(`<iframe name="there" sandbox></iframe><form method="${method}" target="there">
    <select name="year"><option>2026</option></select></form>`);
  page.hear('form:kept', { ok: false });
  const reading = document.createElement('script');
  // A script that reads the address marks this as a page that filters its own content by a GET
  // form. In the second case the form is posted, and reading the address changes nothing.
  reading.textContent = 'new URLSearchParams(location.search)';
  document.head.append(reading);
  // Calling `submit()` fires no submit event, so the answer has to be noticed without one.
  form().submit();
  expect(page.posted.filter(({ channel }) => channel === 'form:submitted')).toHaveLength(times);
  page.hear('form:kept', { ok: false });
});

test('of required boxes one is enough, also in a form that takes a file', () => {
  // The boxes have different names and are both required, so the browser alone would insist on
  // both. The group around them makes them one question, for which one tick is enough.
  const box = (name: string) => `<input type="checkbox" name="${name}" required>`;
  open(
    `<form data-lx-form-editor="1"><div class="veska-rune-form-group">${box('a')}${box('b')}</div><input type="file"><button>Send</button></form>`,
  );
  const sent = vi.fn((event: Event) => event.preventDefault());
  form().addEventListener('submit', sent);
  const button = form().querySelector('button')!;
  button.click();
  expect(sent).not.toHaveBeenCalled();
  form().querySelector('input')!.checked = true;
  button.click();
  expect(sent).toHaveBeenCalledOnce();
});

test.each([
  ['a plain form is emptied once it is kept', '', false, ''],
  ['a calculator keeps its numbers', '', true, '100'],
  ['also one that says so in its markup', 'onsubmit="return false"', false, '100'],
])('%s', (_, attribute, isUsed, left) => {
  const page = open(`<form ${attribute}><input name="salary"><button>Go</button></form>`);
  page.hear('form:kept', { ok: false });
  // A listener that cancels the submit shows that the page works with the numbers itself. The
  // answers are reported in all three cases; the difference is whether the field is emptied after
  // the host has said they are kept.
  if (isUsed) form().addEventListener('submit', (event) => event.preventDefault());
  const field = form().querySelector('input')!;
  field.value = '100';
  form().querySelector('button')!.click();
  expect(page.posted.filter(({ channel }) => channel === 'form:submitted')).toHaveLength(1);
  page.hear('form:kept', { ok: true });
  expect(field.value).toBe(left);
});
