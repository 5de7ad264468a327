// "/outbox": the messages that were sent, and a link for each state of each door that people can come in by.
import { escapeHtml } from '#shared/text/escape-html.ts';
import { SAMPLE_GATES } from '../gates/sample-doors.ts';
import { servicePage } from '../serving/choice-page.ts';
import type { Outbox, Sent } from './outbox.ts';

/**
 * Shown in this order, with the sample gates at the end. Each entry needs a label and a path, and
 * a path may carry a query that picks the state to open.
 */
const DOORS = [
  { label: 'Sign in', path: '/login' },
  { label: 'Sign up', path: '/signup' },
  { label: 'Choose a new password', path: '/reset-password' },
  { label: 'Confirm an address, with a link that lost its code', path: '/verify-email' },
  { label: 'Begin as a guest', path: '/app?onboarding=templates' },
  { label: 'The admin console, for Ada and Emil', path: '/sys-admin' },
  { label: 'Its section about affiliates, for Ada', path: '/sys-admin/affiliates' },
  { label: 'Its figures of published pages, for Ada', path: '/sys-admin/published-sites' },
  { label: 'The affiliates’ portal: Chiara is one, Dana and Emil can apply', path: '/affiliate' },
  { label: 'The same for distributors: Ben has applied', path: '/affiliate?program=distributor' },
  { label: 'The ambassadors’ portal: Dana is one, Emil has applied', path: '/ambassador' },
  { label: 'Work for contractors, such as Ben, and for those who apply, such as Dana', path: '/contractor' },
  { label: 'The analysis console, once Ada has signed in', path: '/internal/kelvora' },
  {
    label: 'The ad agent, once Ada has signed in: ask it about “everything”, or about “last year”, which fails',
    path: '/internal/corvane',
  },
  ...SAMPLE_GATES,
];

/**
 * Builds the page anew from the messages held at the time of the call. With no messages the joined
 * list is an empty string, and the line "Nothing yet." takes its place.
 */
export function outboxPage({ sent }: Outbox): Response {
  const doors = DOORS.map(
    ({ label, path }) => `<li><a href="${escapeHtml(path)}">${escapeHtml(label)}</a></li>`,
  );
  return servicePage(
    'Outbox',
    `<p>What the service would have sent. Nothing leaves this computer.</p>
<ul>${sent.map(message).join('') || '<li>Nothing yet.</li>'}</ul>
<h2>Ways in</h2><ul>${doors.join('')}</ul>`,
  );
}

function message({ to, text, link, at }: Sent): string {
  // Escaping comes first, because the tags added afterwards would otherwise be shown as text. Only
  // the first number of exactly six digits turns bold: "code 123456" matches, a run of seven
  // digits doesn't.
  const words = escapeHtml(text)
    .replace(/\b\d{6}\b/, '<b>$&</b>')
    .replaceAll('\n', '<br>');
  // The time is on the 24-hour clock, in the time zone of the service and not of the reader. A
  // message without a link gets no anchor at all.
  return `<li class="message"><small>${escapeHtml(to)} · ${at.toLocaleTimeString('en-GB')}</small><p>${words}</p>${
    link ? `<a href="${escapeHtml(link)}">Follow its link</a>` : ''
  }</li>`;
}
