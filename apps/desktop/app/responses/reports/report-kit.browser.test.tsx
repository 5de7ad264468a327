import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { BarRow, ReportSection, ScoreHistogram } from './report-kit.tsx';

afterEach(() => cleanup());

test('the smallest band and the smallest share can still be seen', async () => {
  const bands = [
    { band: '0-49', count: 1 },
    { band: '50-100', count: 999 },
  ];
  const { container } = await render(
    <div style={{ width: 400 }}>
      <ScoreHistogram bands={bands} />
      <BarRow label="Tides" pct={0} tone="low" value="0%" i={20} />
    </div>,
  );
  await expect.element(page.getByRole('img', { name: 'Score distribution: 0-49 1, 50-100 999' })).toBeVisible();
  const columns = container.querySelectorAll<HTMLElement>('.rk-column');
  const room = columns[0]!.offsetHeight - 26;
  const heights = [...container.querySelectorAll<HTMLElement>('.rk-rise')].map(
    (bar) => bar.offsetHeight / room,
  );
  expect(heights[0]).toBeCloseTo(0.04, 1);
  expect(heights[1]).toBeCloseTo(1, 1);
  const fill = container.querySelector<HTMLElement>('.rk-track > span')!;
  expect([fill.style.width, fill.style.getPropertyValue('--i')]).toEqual(['1.5%', '14']);
  await page.getByText('50-100').hover();
  await expect.element(page.getByText('50-100 · 100%')).toBeVisible();
});

test('a section opens and closes by its head', async () => {
  await render(<ReportSection title="Skills">Tides</ReportSection>);
  const head = page.getByRole('button', { name: 'Skills' });
  await head.click();
  await expect.element(head).toHaveAttribute('aria-expanded', 'false');
  await expect.element(page.getByText('Tides')).not.toBeVisible();
});
