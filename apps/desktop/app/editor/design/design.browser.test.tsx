// Designs of a document are picked with or without a cover, one at a time.
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { DesignMenu } from './design-menu.tsx';
import { DocumentDesignPanel } from './document-design-panel.tsx';

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const DESIGNS = ['calm', 'bold', 'gone'].map((slug) => ({ slug, name: slug, previewUrl: `/kits/${slug}` }));

/** Presses "calm" or "calm, with a cover"; answers what the panel told: "calm", "none", "+cover", "-cover". */
async function panel(chosen: string | null, hasCover: boolean, canCover = true) {
  const told: string[] = [];
  let release = () => {};
  vi.spyOn(window, 'fetch').mockImplementation(async (address) => {
    await new Promise<void>((resolve) => {
      release = resolve;
    });
    if (String(address).endsWith('gone')) return new Response('', { status: 404 });
    return new Response(`<style>h1 + p{color:red}</style><style data-lx-sk-css>x</style>`);
  });
  const screen = await render(
    <DocumentDesignPanel
      designs={DESIGNS}
      chosen={chosen}
      hasCover={hasCover}
      cover="a picture"
      onPick={(design) => told.push(design ? `${design.slug} ${design.css}` : 'none')}
      onCover={canCover ? (cover) => told.push(cover ? '+cover' : '-cover') : undefined}
    />,
  );
  const press = (name: string) => screen.getByRole('button', { name, exact: true }).click();
  return { told, press, load: () => release() };
}
const CSS = "h1 + p:where([data-lx-style='subtitle']){color:red}";

test('a design is put on once it is here; presses meanwhile are dropped', async () => {
  const { told, press, load } = await panel(null, false);
  await press('calm, with a cover');
  await press('bold');
  await press('No design, with a cover');
  expect(told).toEqual([]);
  load();
  await expect.poll(() => told).toEqual([`calm ${CSS}`, '+cover']);
});

test('the design that the page wears only changes its cover; without one nothing is taken off', async () => {
  const worn = await panel('calm', true);
  await worn.press('calm');
  expect(worn.told).toEqual(['-cover']);
  await worn.press('No design, with a cover');
  expect(worn.told).toEqual(['-cover', 'none']);
  await cleanup();
  const bare = await panel(null, false, false);
  await bare.press('No design, with a cover');
  expect(bare.told).toEqual([]);
});

test('a design that can’t be loaded changes nothing and says so', async () => {
  const { told, press, load } = await panel('calm', false);
  await press('gone, with a cover');
  load();
  await expect.poll(() => JSON.stringify(currentNotices())).toContain('Couldn’t load that design.');
  expect(told).toEqual([]);
});

test('the design menu goes around, and back to its row', async () => {
  const backToRow = vi.fn();
  const entries = ['Theme', 'Fonts', 'Cover'].map((label) => ({ icon: null, label, onClick: () => {} }));
  await render(<DesignMenu label="Design" entries={entries} backToRow={backToRow} onClose={() => {}} />);
  const focused = () => document.activeElement?.textContent;
  document.querySelector<HTMLElement>('[role="menu"]')!.focus();
  await userEvent.keyboard('{ArrowUp}');
  expect(focused()).toBe('Cover');
  await userEvent.keyboard('{ArrowDown}');
  expect(focused()).toBe('Theme');
  await userEvent.keyboard('{ArrowUp}{ArrowLeft}');
  expect(backToRow).toHaveBeenCalledOnce();
});
