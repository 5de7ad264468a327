// What comes some time after "Try it": it belongs to whoever is still waiting for it.
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { I18nProvider } from '../../../core/words/provider.tsx';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { FullscreenPreviewBar } from '../../../editor/preview/preview-bar.tsx';
import { followTyping } from '../../../editor/reports/last-typing.ts';
import { useGuideState, VIEW_RESPONSES_GUIDE, VIEW_RESPONSES_PREVIEW_GUIDE } from '../../coach/guides.ts';
import type { MomentDoors, MomentFacts } from '../../moment-host.ts';
import { beginToSpeak, endSpeaking } from '../../session-marks.ts';
import { guideInSight } from './follow-up.ts';
import { leadThere } from './lead-there.ts';
import { useFollowUp } from './use-follow-up.ts';

/**
 * Runs in a real browser what reaches the person some time after "Try it". One test holds back the
 * reply that leadThere waits for and types meanwhile; one asks guideInsight's choice against a
 * rendered preview bar; one drives useFollowUp through a small component while another speaker has
 * the turn. FACTS gives the first and the last test the same starting point: a deck editor, no
 * file path and nothing being generated.
 */
const FACTS = { filePath: null, editor: 'deck', generating: false } as unknown as MomentFacts;

// Takes down what a test rendered, so that its controls can't be found by the next one.
afterEach(() => cleanup());

test('what had to be looked up opens nothing over somebody who has gone on writing', async () => {
  // followTyping starts at once, and what it returns is run when the test ends. leadThere compares
  // lastTypedAt() with its own start, so the key pressed below has to be noticed.
  onTestFinished(followTyping());
  onTestFinished(() => void vi.unstubAllGlobals());
  activeWorkspace.set({ id: 'w', slug: 'ada', name: 'Ada' } as never);
  let answer = (): void => {};
  // The reply stays open until answer() is called, which lets the test put typing between the
  // request and its result. Each fetch stores a new resolver in answer, so each run has to be
  // answered after its own fetch has begun.
  vi.stubGlobal('fetch', async () => {
    await new Promise<void>((resolve) => {
      answer = resolve;
    });
    return Response.json({ explainers: [{ filePath: 'ada/film.html' }] });
  });
  const openExplainerExport = vi.fn();
  const doors = { openExplainerExport } as unknown as MomentDoors;
  const tryIt = (): Promise<void> =>
    leadThere(
      'video-share',
      () => ({ facts: FACTS, doors, t: String }),
      () => {},
    );
  await render(<textarea aria-label="Words" />);

  // leadThere notes its start time before its first await, so the "a" typed below is later than
  // that. The lookup then ends without a plan and no door is opened.
  const first = tryIt();
  await page.getByLabelText('Words').click();
  await userEvent.keyboard('a');
  answer();
  await first;
  expect(openExplainerExport).not.toHaveBeenCalled();

  // The same key press is now older than the start of this run, so it no longer counts as going
  // on. The 50 ms let the lookup reach fetch; calling answer() earlier would resolve the old
  // promise again and leave this run waiting.
  const second = tryIt();
  await new Promise((resolve) => setTimeout(resolve, 50));
  answer();
  await second;
  expect(openExplainerExport).toHaveBeenCalledWith('ada/film.html');
});

test('in the preview of a new form, the way to its answers begins at a control that is there', async () => {
  const workspace = { name: 'Ada', slug: 'ada' };
  await render(
    <I18nProvider>
      <FullscreenPreviewBar
        filePath="ada/Fair/index.html"
        {...{ workspace }}
        onOpenFolder={noop}
        onClose={noop}
      />
    </I18nProvider>,
  );
  await expect.element(page.getByTestId('preview-bar')).toBeVisible();
  expect(guideInSight([VIEW_RESPONSES_PREVIEW_GUIDE, VIEW_RESPONSES_GUIDE])?.id).toBe('view-responses-preview');
});

function noop(): void {}

/**
 * Each render of FollowUp puts the hook's function here, so the test can arm a follow-up from
 * outside React.
 */
let arm = (_: 'present'): void => {};

/**
 * The output element has the role "status", which is how the test reads the id of the active
 * guide; it is empty while there is none.
 */
function FollowUp({ generating }: { generating: boolean }) {
  arm = useFollowUp({ ...FACTS, generating });
  return (
    <>
      <button type="button" data-guide="present">
        Present
      </button>
      <output>{useGuideState().activeGuide?.id}</output>
    </>
  );
}

test('where it goes on is shown once, when nobody else speaks', async () => {
  const shown = (generating: boolean) => (
    <I18nProvider>
      <FollowUp generating={generating} />
    </I18nProvider>
  );
  const { rerender } = await render(shown(false));
  beginToSpeak('intro');
  arm('present');
  // The hook has to see generation run and then end. Without the render with true, sawGeneration
  // would stay false and the hint would go on waiting.
  await rerender(shown(true));
  await rerender(shown(false));
  const guide = page.getByRole('status');
  // 2500 ms is longer than the 1800 ms the hook waits, so a try falls due while "intro" still
  // speaks. The hint has to outlive that try and show once the turn is free.
  await new Promise((resolve) => setTimeout(resolve, 2500));
  await expect.element(guide).toHaveTextContent('');
  endSpeaking('intro');
  await expect.element(guide).toHaveTextContent('present-bar');
});
