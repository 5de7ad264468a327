import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { AnalysisFrame } from './analysis-frame.tsx';

afterEach(async () => {
  await cleanup();
  vi.restoreAllMocks();
});

const loaded = async () => {
  const frame = document.querySelector('iframe')!;
  await vi.waitFor(() => {
    expect(frame.contentDocument?.querySelector('h1')).toBeTruthy();
    expect(frame.contentDocument?.readyState).toBe('complete');
  });
  return { frame, doc: frame.contentDocument! };
};

test('a report runs and loads nothing, whatever it holds, and its links are opened from outside', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const hostile = '<img src="https://x.example/a.png" onerror="top.stolen=1"><script>top.stolen=1</script>';
  await render(<AnalysisFrame markdown={`# Report\n${hostile}\n[more](https://x.example/?a=1&b=*2*)`} />);
  const { frame, doc } = await loaded();
  expect([frame.getAttribute('sandbox'), doc.querySelector('img, script'), doc.body.textContent]).toEqual([
    ...['allow-same-origin', null, expect.stringContaining(hostile)],
  ]);
  expect(doc.querySelector('meta[http-equiv]')?.getAttribute('content')).toContain("default-src 'none'");
  await vi.waitFor(() => {
    doc.querySelector('a')!.click();
    expect(open).toHaveBeenCalledWith('https://x.example/?a=1&b=*2*', '_blank', 'noopener,noreferrer');
  });
});

test('it is as high as its report, within bounds, and a single person’s report has an index too', async () => {
  const { rerender } = await render(<AnalysisFrame markdown={`# Long\n${'- line\n'.repeat(300)}`} />);
  const { frame } = await loaded();
  await expect.poll(() => frame.style.height).toBe('2600px');
  await rerender(<AnalysisFrame files={[{ name: 'Ann.md', markdown: '# Ann' }]} />);
  await expect.poll(() => frame.contentDocument?.querySelector('.lx-idx h2')?.textContent).toBe('1 reports');
  await expect.poll(() => Number.parseInt(frame.style.height, 10)).toBeLessThan(600);
});
