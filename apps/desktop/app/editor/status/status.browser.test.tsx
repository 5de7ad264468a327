/*
 * Renders the status parts of the editor in a real browser and checks what a reader sees, hears
 * announced or can press. The presence tests render once and then pass new people to the same
 * component, because what is said depends on who was there before. The notification of an AI run
 * is rendered under a fixed clock, so that its age can be compared word for word.
 */
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AILockNotification } from './ai-lock-notification.tsx';
import { type AnnouncedPerson, usePresenceAnnouncer } from './presence-announcer.tsx';
import { PresenceBar, type PresenceEntry } from './presence-bar.tsx';

/**
 * Each person gets a key by position, so the same one can be there twice, as with two open
 * windows.
 */
function Announcer({ people }: { people: AnnouncedPerson[] }): ReactNode {
  return usePresenceAnnouncer(Object.fromEntries(people.map((person, at) => [`window-${at}`, person])), 'me');
}

test('who joins and who leaves is said once, and never of oneself', async () => {
  const [me, ann, bo, nobody] = [
    { userId: 'me', displayName: 'Me' },
    { userId: 'ann', displayName: 'Ann' },
    { userId: 'bo', displayName: 'Bo' },
    { userId: 'x', displayName: '' },
  ];
  const screen = await render(<Announcer people={[me, ann]} />);
  const said = () => screen.getByRole('status').element().textContent;
  expect(said()).toBe('');
  // Ann's second window is no new arrival, and somebody without a name is not announced.
  await screen.rerender(<Announcer people={[me, ann, ann, nobody]} />);
  expect(said()).toBe('');
  // Both of Ann's windows go at once, yet she leaves once. The reader goes too, and nothing is
  // said of it.
  await screen.rerender(<Announcer people={[bo]} />);
  expect(said()).toBe('Bo has joined the page. Ann has left the page.');
  // The reader's return leaves the last message standing.
  await screen.rerender(<Announcer people={[bo, me]} />);
  expect(said()).toBe('Bo has joined the page. Ann has left the page.');
});

test('the faces of the others open the list of everybody', async () => {
  const entry = (userId: string, displayName: string, more = {}): PresenceEntry => ({
    user: { userId, displayName, avatarUrl: null },
    editing: true,
    isSelf: false,
    ...more,
  });
  // `editing` stays true here, yet the row expected below is a bare "You".
  const me = entry('me', 'Myself', { isSelf: true });
  const screen = await render(<PresenceBar people={[me]} />);
  expect(screen.container.textContent).toBe('');
  await screen.rerender(
    <PresenceBar people={[me, entry('ann', 'Ann Hill'), entry('bo', 'Bo Lee', { editing: false })]} />,
  );
  await screen.getByRole('button', { name: 'Also on this page: Ann Hill, Bo Lee' }).click();
  const rows = screen
    .getByRole('listitem')
    .elements()
    .map((row) => row.textContent);
  // Takes off initials that an avatar without a picture may put before the name: "AHAnn Hill"
  // becomes "Ann Hill", while "You" stays whole.
  expect(rows.map((text) => text?.replace(/^[A-Z]{1,2}(?=[A-Z])/, ''))).toEqual([
    'You',
    'Ann Hillediting',
    'Bo Lee',
  ]);
});

test('on a phone, four colleagues leave room for the name of the page', async () => {
  await page.viewport(390, 700);
  const people = ['Ann Hill', 'Bo Lee', 'Cy Fox', 'Di Orr'].map((displayName) => ({
    user: { userId: displayName, displayName, avatarUrl: null },
    editing: false,
    isSelf: false,
  }));
  const screen = await render(<PresenceBar people={people} />);
  // Four faces of 26 px side by side would need 104 px, so this rests on the styles.
  expect(screen.getByTestId('presence').element().clientWidth).toBeLessThan(64);
});

// Seconds are rounded before the unit is chosen: 59.6 becomes 60 and is told as 1 min. 90 s are
// 1.5 min, told as 2.
test.each([
  [59.4, 'body', 'Ann', 'Ann started changing this page 59 s ago. It isn’t finished yet.'],
  [59.6, '#x', 'Ann', 'Ann started changing this element 1 min ago. It isn’t finished yet.'],
  [90, '#x', 'You', 'You started changing this element 2 min ago. It isn’t finished yet.'],
])('an AI run that began %d s ago on %s by %s is told of', async (seconds, selector, userName, told) => {
  const onCancel = vi.fn();
  const onQueue = vi.fn();
  const now = vi.spyOn(Date, 'now').mockReturnValue(1e12);
  const lockedBy = { selector, userName, startedAt: 1e12 - seconds * 1000 };
  const screen = await render(<AILockNotification lockedBy={lockedBy} onCancel={onCancel} onQueue={onQueue} />);
  // The real clock is far past 1e12, so the text must keep the age of the first render.
  now.mockRestore();
  await expect.element(screen.getByText(told)).toBeVisible();
  const queue = screen.getByRole('button', { name: 'Start it afterwards' });
  await expect.element(queue).toHaveFocus();
  await queue.click();
  await screen.getByRole('button', { name: 'Close' }).click();
  // One press each: queueing must not also call `onCancel`.
  expect([onQueue.mock.calls.length, onCancel.mock.calls.length]).toEqual([1, 1]);
});
