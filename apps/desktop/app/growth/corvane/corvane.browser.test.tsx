// What the ad agent's screen draws of what it is given.
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import type {
  AdConnection,
  CorvaneCard,
  CorvaneEvent,
  CorvaneMessage,
  CorvaneState,
} from '#shared/service/growth/corvane.ts';
import { CorvaneMarkdown } from './corvane-markdown.tsx';
import { CorvaneScreen } from './corvane-screen.tsx';
import { PageFrame } from './page-frame.tsx';

// What cleanup returns is handed to vitest, which waits if it is a promise, so that one test's
// screen is gone before the next begins.
afterEach(() => {
  vi.unstubAllGlobals();
  return cleanup();
});

/**
 * Gives the HTML inside the outer element. The dir attributes go, because each block carries one
 * and they would only clutter the expected strings.
 */
const drawn = async (source: string, streaming = false) => {
  const { container } = await render(<CorvaneMarkdown source={source} streaming={streaming} />);
  for (const element of container.querySelectorAll('[dir]')) element.removeAttribute('dir');
  return container.firstElementChild!.innerHTML;
};

// The HTML is compared exactly, so an extra element or attribute fails too. The mailbox and the
// script keep their words but get no link.
test.each<[string, string, string]>([
  ['a heading of any level', '# Week **one**', '<h4>Week <strong>one</strong></h4>'],
  ['a table', '|a|b|c|\n|-|-|-|\n|1|*2*|3|', '<p>a · b · c<br>1 · <em>2</em> · 3</p>'],
  ['a rule', 'a\n\n---\n\nb', '<p>a</p><p>b</p>'],
  ['a quote', '> a', '<p>a</p>'],
  ['code', '```js\na < b\n```', '<p class="cv-code">a &lt; b</p>'],
  ['mathematics', '$$x^2$$', '<p><code>x^2</code></p>'],
  ['a list', '3. a\n4. `b`', '<ol start="3"><li>a</li><li><code>b</code></li></ol>'],
  ['a mailbox', '[write](mailto:a@b.test)', '<p>write</p>'],
  ['a script', '[run](javascript:alert)', '<p>run</p>'],
  [
    'a page',
    '[read](https://a.test)',
    '<p><a href="https://a.test" target="_blank" rel="noopener noreferrer">read</a></p>',
  ],
])('in an answer, %s is plain', async (_, source, html) => {
  expect(await drawn(source)).toBe(html);
});

test('a caret stands after what is still being written', async () => {
  // The paragraph is closed before the caret, which stands beside it. The pattern has no end, as
  // the caret has further attributes.
  expect(await drawn('One **tw', true)).toMatch(/^<p>One <strong>tw<\/strong><\/p><span class="cv-caret"/);
});

test('a landing page is shown, and nothing of it runs', async () => {
  // The script in the page would post a message to this window, so a listener that hears nothing
  // shows that it didn't run.
  const ran = vi.fn();
  addEventListener('message', ran);
  const html = '<h1>Hello</h1><script>parent.postMessage(1, "*")</script>';
  // First without html, as when the page is still being fetched; the same component then receives
  // it.
  const { rerender } = await render(<PageFrame width={400} height={200} scale={0.5} />);
  await expect.element(page.getByText('Loading…')).toBeVisible();
  await rerender(<PageFrame html={html} width={400} height={200} scale={0.5} />);
  await expect.element(page.getByTitle('Landing page preview')).toHaveAttribute('data-ready');
  // 400 at a scale of 0.5. The bounding box measures what is drawn, scaling included.
  expect(document.querySelector('iframe')!.getBoundingClientRect().width).toBe(200);
  expect(ran).not.toHaveBeenCalled();
  // A link has led elsewhere.
  const left = document.querySelector('iframe')!;
  // A second load on a frame that is ready counts as the page having gone elsewhere.
  left.dispatchEvent(new Event('load'));
  // A new iframe has to come in its place. As long as none is ready the poll gets the old one,
  // which keeps it waiting.
  await expect.poll(() => document.querySelector('iframe[data-ready]') ?? left).not.toBe(left);
  // The listener sits on the window, which outlasts the test.
  removeEventListener('message', ran);
});

/**
 * Connected but not read yet. The Meta account in STATE is the same with its choice taken away.
 */
const CONNECTED: AdConnection = {
  status: 'connected',
  accountId: 'a',
  accounts: [{ id: 'a', name: 'Acme ads' }],
  syncedAt: null,
};
/**
 * Noon in UTC is the same day in nearly every time zone, and a test below expects Monday, Mar 3.
 */
const said = (id: string, more: Partial<CorvaneMessage>): CorvaneMessage => ({
  id,
  role: 'assistant',
  content: '',
  cards: [],
  status: 'done',
  kind: 'chat',
  createdAt: '2025-03-03T12:00:00.000Z',
  ...more,
});
/**
 * Response.json writes it out anew for each request, so a test can't change it for the others. The
 * second message has failed without any content, which the screen must put into words itself.
 */
const STATE: CorvaneState = {
  messages: [
    said('m1', { kind: 'morning', content: 'All is quiet.', cards: [{ type: 'connect' }] }),
    said('m2', { status: 'error' }),
  ],
  connections: { google: CONNECTED, meta: { ...CONNECTED, status: 'choose', accountId: null } },
  budget: { monthlyCap: 900, spent: 1, currency: 'USD', byNetwork: { google: 1, meta: 0 } },
  business: { name: 'Acme', monthlyCap: 900, currency: 'USD' },
  funnel: { visited: 0, started: 0, saved: 0, week2: 0, week2Eligible: 0 },
  isOwner: true,
};

/** Answers each request by its method and the end of its path. */
function serve(routes: Record<string, (body: never) => Response>): void {
  // The key is the method, a space and what follows '/corvane'. Loading the state has nothing
  // after it, hence 'GET ' with the space at its end. A request without a route calls undefined,
  // and so the fetch rejects.
  vi.stubGlobal('fetch', async (address: string, { method = 'GET', body }: RequestInit = {}) =>
    routes[`${method} ${address.split('/corvane')[1]}`]!((body && (await new Response(body).json())) as never),
  );
}

test('the button of the cap says what it saves, and a refusal leaves what was typed', async () => {
  const caps: number[] = [];
  // The route reads it at each request, so the test can turn from refusal to consent midway.
  let isRefused = true;
  serve({
    'GET ': () => Response.json(STATE),
    'PATCH /settings': ({ monthlyCap }: { monthlyCap: number }) => {
      // Noted before the refusal, so the refused 12.5 is in the list as well.
      caps.push(monthlyCap);
      if (isRefused) return Response.json({ message: 'Not yet' }, { status: 403 });
      // The new cap stands in the budget too, from which '$1 of $1,500' is expected.
      return Response.json({ monthlyCap, budget: { ...STATE.budget, monthlyCap } });
    },
  });
  await render(<CorvaneScreen />);
  // The window is narrow: the panel takes the place of the conversation.
  await page.getByRole('button', { name: 'Budget and accounts' }).click();
  const field = page.getByLabelText('New monthly cap');
  // Nothing is typed yet, so there is nothing to save.
  await expect.element(page.getByRole('button', { name: 'Save' })).toBeDisabled();
  // Here the comma parts the decimals and gives 12.5; in '$1,500' below it parts the thousands.
  // The words on the button show how the number was understood.
  await field.fill('12,50');
  await page.getByRole('button', { name: 'Save $12.50' }).click();
  await expect.element(page.getByText('Not yet')).toBeVisible();
  isRefused = false;
  await field.fill('$1,500');
  await page.getByRole('button', { name: 'Save $1,500' }).click();
  await expect.poll(() => document.body.textContent).toContain('$1 of $1,500 this month');
  // The field is emptied only after the cap was saved.
  await expect.element(field).toHaveValue('');
  expect(caps).toEqual([12.5, 1500]);
});

test('an answer shows what the agent does, then its cards and words; each kind of card is drawn', async () => {
  // Both are replaced as soon as the stream is made, because its constructor calls start at once.
  // The test can then send events one by one.
  let send = (_: CorvaneEvent) => {};
  let end = () => {};
  const body = new ReadableStream<Uint8Array>({
    start(stream) {
      // A data line with the event as JSON; the blank line after it ends the frame.
      send = (event) => stream.enqueue(new TextEncoder().encode(`data: ${JSON.stringify(event)}\n\n`));
      end = () => stream.close();
    },
  });
  serve({ 'GET ': () => Response.json(STATE), 'POST /messages': () => new Response(body) });
  const { container } = await render(<CorvaneScreen />);
  await expect.element(page.getByText('Morning check · Monday, Mar 3')).toBeVisible();
  await expect.element(page.getByText('That answer did not come through.')).toBeVisible();
  const field = page.getByLabelText('Message to Corvane');
  await field.fill('Show me all');
  (field.element() as HTMLElement).focus();
  // The key is sent as an event of its own making. It has to bubble, since React listens at the
  // root and not at the field.
  field
    .element()
    .dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  await expect.element(page.getByText('Show me all')).toBeVisible();
  await expect.element(field).toHaveValue('');
  send({ type: 'start', messageId: 'm4' });
  // No activity was sent, so these are the words that applyEvent puts in at the start.
  await expect.element(page.getByText('Thinking…')).toBeVisible();
  // The last card has a type that the screen doesn't know, and it must not keep the others from
  // being drawn.
  const cards: CorvaneCard[] = [
    { type: 'action', id: 'x', title: 'Pause it', reason: 'Dear', network: 'meta', status: 'proposed' },
    { type: 'numbers', title: 'Figures', funnel: STATE.funnel, spent: 2.5, currency: 'USD' },
    { type: 'budget', budget: STATE.budget },
    {
      type: 'ads',
      ads: [{ network: 'google', headline: 'Buy', text: 'Now', countries: ['DE', 'FR'], isRunning: true }],
    },
    { type: 'page', title: 'Landing' },
    {
      type: 'test',
      title: 'Headlines',
      status: 'running',
      variants: [{ name: 'A', visited: 10, started: 5, isAhead: true }],
    },
    { type: 'new' } as never,
  ];
  // No two share a type, so each is added and none replaces another.
  for (const card of cards) send({ type: 'card', card });
  send({ type: 'chunk', text: 'Here you are.' });
  // Looked up at each call, so the poll sees the answer as it is at that moment.
  const answer = () => container.querySelector('[data-fresh]:last-child')?.textContent ?? '';
  await expect
    .poll(answer)
    .toMatch(/Pause it.*\$2\.50.*\$1 of \$900.*Google · Germany or France.*Loading….*50%.*Here you are\.$/);
  // The text that came last has cleared the activity.
  expect(answer()).not.toContain('Thinking');
  // The stored message has no cards, so the ones drawn before go and only its words remain.
  send({ type: 'end', message: said('m4', { content: 'Done.' }) });
  end();
  await expect.poll(answer).toBe('Done.');
});

test('who isn’t let in learns nothing; where the service is away, it can be asked again', async () => {
  // Read by the route at each request: first the service fails, then it refuses.
  let status = 500;
  serve({ 'GET ': () => Response.json({ message: 'Away' }, { status }) });
  await render(<CorvaneScreen />);
  await expect.element(page.getByText('Away')).toBeVisible();
  status = 404;
  // Found by its role alone, which works as long as the waiting screen has a single button.
  await page.getByRole('button').click();
  await expect.element(page.getByText('This page does not exist.')).toBeVisible();
  // The whole text of the document is searched, so not even the agent's name may be left on it.
  expect(document.body.textContent).not.toMatch(/corvane/i);
});
