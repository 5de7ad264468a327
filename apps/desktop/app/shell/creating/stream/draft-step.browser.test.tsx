/*
 * Tries the plan step against a stubbed service: sending an answer, keeping changes while the step
 * is unmounted, and looking for a plan repeatedly. `Plan` and `Stream` are small hosts for
 * `useDraft`: the first shows only whether there is a plan, the second puts the board on the
 * screen with it. Changes are kept in `sessionStorage`, which outlives a component, so it is
 * cleared after each test together with the stubs.
 */
import type { ReactNode } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DraftStep, useDraft } from './draft-step.tsx';

afterEach(() => {
  vi.unstubAllGlobals();
  sessionStorage.clear();
});

test('a plan that could not be sent stays on the screen, and can be sent again', async () => {
  const sent = vi.fn(async () => Response.json({ message: 'Bad Request' }, { status: 400 }));
  vi.stubGlobal('fetch', sent);
  const onAnswered = vi.fn();
  const sections = [{ heading: 'First', items: [] }];
  const pages = [{ path: 'w/index.html', title: 'Fair', sections }];
  const draft = { pages, upcoming: [], complete: true };
  const screen = await render(<DraftStep folderPath="w" draft={draft} onAnswered={onAnswered} />);
  await screen.getByTestId('draft-confirm').click();
  await vi.waitFor(() => expect(sent).toHaveBeenCalled());
  // The request has to be over before the next check: while it is still under way, `onAnswered`
  // would be uncalled whatever the outcome.
  await expect.element(screen.getByTestId('draft-confirm')).not.toHaveAttribute('aria-busy', 'true');
  expect(onAnswered).not.toHaveBeenCalled();
  sent.mockImplementation(async () => Response.json({ success: true }));
  await screen.getByTestId('draft-confirm').click();
  await vi.waitFor(() => expect(onAnswered).toHaveBeenCalled());
});

test('what was put right in a plan is there again when the stream is, unless the plan is another one', async () => {
  // Only the first page's heading varies. 'First' and 'Another' give plans with the same folder,
  // paths and titles, so the last part of the test shows that these alone don't make it the same
  // plan.
  const planOf = (heading: string) => {
    const pages = ['index', 'more'].map((name) => ({
      path: `w/${name}.html`,
      title: name,
      sections: [{ heading: name === 'index' ? heading : 'Stalls', items: [] }],
    }));
    return { pages, upcoming: [], complete: true };
  };
  const show = (heading: string) =>
    render(<DraftStep folderPath="w" draft={planOf(heading)} onAnswered={() => {}} />);
  const first = await show('First');
  await first.getByTestId('draft-add').click();
  // The keys go to whatever has the focus, so this relies on the add button moving it into the new
  // field.
  await userEvent.keyboard('For the tired');
  await first.unmount();
  const again = await show('First');
  await expect.element(again.getByText('For the tired')).toBeVisible();
  const sent = vi.fn(async () => Response.json({ success: true }));
  vi.stubGlobal('fetch', sent);
  await again.getByTestId('draft-confirm').click();
  await vi.waitFor(() => expect(sent).toHaveBeenCalled());
  await expect.element(again.getByTestId('draft-confirm')).not.toHaveAttribute('aria-busy', 'true');
  await again.unmount();
  // Shown once more after the answer was accepted: sending a plan must not drop what was changed
  // in it, as the build may fail and be tried again.
  const third = await show('First');
  await expect.element(third.getByText('For the tired')).toBeVisible();
  await third.unmount();
  const other = await show('Another');
  await expect.element(other.getByText('Another')).toBeVisible();
  expect(other.getByText('For the tired').query()).toBeNull();
});

function Plan({ at }: { at: string | null }): ReactNode {
  const [shown, answered] = useDraft(at);
  return (
    <button type="button" onClick={answered}>
      {shown ? 'Write it' : 'No plan'}
    </button>
  );
}

test('another try of a build shows its plan, too, and one that is over has none', async () => {
  const pages = [{ path: 'w/index.html', title: 'Fair', sections: [] }];
  vi.stubGlobal('fetch', async () => Response.json({ pages, upcoming: [], complete: true }));
  const screen = await render(<Plan at="w" />);
  await screen.getByText('Write it').click();
  await expect.element(screen.getByText('No plan')).toBeVisible();
  // A null folder is what resets the hook. Without this step in between, the plan would stay
  // hidden as answered when 'w' comes back.
  await screen.rerender(<Plan at={null} />);
  await screen.rerender(<Plan at="w" />);
  await expect.element(screen.getByText('Write it')).toBeVisible();
  await screen.rerender(<Plan at={null} />);
  await expect.element(screen.getByText('No plan')).toBeVisible();
});

function Stream(): ReactNode {
  const [draft] = useDraft('w');
  return draft && <DraftStep folderPath="w" draft={draft} onAnswered={() => {}} />;
}

test('the service hears that a plan is being changed, and not of changes in an earlier one', async () => {
  const asked: boolean[] = [];
  const pages = [{ path: 'w/index.html', title: 'Fair', sections: [{ heading: 'First', items: [] }] }];
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address.includes('isChanged=true'));
    return Response.json({ pages, upcoming: [], complete: true });
  });
  // Left over from an earlier plan of the same folder: its `original` has no pages, so it doesn't
  // match the plan that the service gives now.
  sessionStorage.setItem('lx_changed_plan:w', JSON.stringify({ pages: [], original: [] }));
  const screen = await render(<Stream />);
  // The first look can't report a change, as no plan is known yet; it takes a second one to show
  // that the leftover is ignored. Looks are 1200 ms apart, hence the long timeout.
  await expect.poll(() => asked.length, { timeout: 5000 }).toBe(2);
  expect(asked).toEqual([false, false]);
  await screen.getByTestId('draft-add').click();
  await userEvent.keyboard('For the tired');
  // Only the newest look counts, since others may have gone out before the typing.
  await expect.poll(() => asked.at(-1), { timeout: 5000 }).toBe(true);
});
