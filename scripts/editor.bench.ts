// What a person waits for around an open page in the built program: for its first words, and for a colleague's key.
import type { Frame, Page } from 'playwright-core';
import { documentFrame } from '../e2e/program.ts';
import { type SampleService, startSampleService } from '../e2e/sample-service.ts';

const PLAN = '/app/harbour/Spring fair/Plan/index.html';
const ROUNDS = 9;
/** One clock for all windows and frames. */
const NOW = '(performance.timeOrigin + performance.now())';

export const measures = [
  {
    name: 'a key, to the other person’s screen, against the own screen, ms',
    run: () => onService(keyToColleague),
  },
  {
    name: 'opening a page, from the click to its painted text, against the bare page, ms',
    run: () => onService(clickToText),
  },
];

async function keyToColleague(service: SampleService) {
  const [ada, ben] = [await service.open('ada', PLAN), await service.open('ben', PLAN)];
  const [own, other] = [await documentFrame(ada), await documentFrame(ben)];
  await own.locator('h2').first().click();
  await ada.keyboard.type('#');
  await other.locator('h2', { hasText: '#' }).waitFor();
  for (const frame of [own, other]) await noteHeadingPaints(frame);
  const keys: number[] = [];
  for (let key = 0; key < ROUNDS; key++) {
    // A page hears nothing of the keys that it is edited with.
    keys.push(performance.timeOrigin + performance.now());
    await ada.keyboard.type('x');
    for (const frame of [own, other]) await frame.waitForFunction(`shown.length > ${key}`);
  }
  const wait = async (frame: Frame) =>
    median((await frame.evaluate<number[]>('shown')).map((at, key) => at - keys[key]!));
  return {
    ours: await wait(other),
    reference: await wait(own),
    aim: { under: 250 },
    note: 'a frame gathers typing for 150',
  };
}

function noteHeadingPaints(frame: Frame): Promise<unknown> {
  return frame.evaluate(`shown = []; heading = document.querySelector('h2').textContent;
    new MutationObserver(() => {
      const text = document.querySelector('h2').textContent;
      if (text !== heading) requestAnimationFrame(() => shown.push(${NOW}));
      heading = text;
    }).observe(document, { subtree: true, childList: true, characterData: true })`);
}

async function clickToText(service: SampleService) {
  const page = await service.open('ada', '/app/harbour/?view=files&at=Spring fair');
  const waits: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    waits.push(await openPlan(page));
    // Nobody opens a page without looking at it.
    await page.waitForTimeout(1000);
    await page.goBack();
  }
  await page.goto(`${service.origin}/api/v1/preview/${PLAN.slice('/app/'.length)}?mode=preview`);
  const painted = await figure(page, `performance.getEntriesByName('first-contentful-paint')[0]?.startTime`);
  return { ours: median(waits), reference: painted, aim: { under: 300 } };
}

/** The page can be read once its frame is shown in the place of the skeleton. */
async function openPlan(page: Page): Promise<number> {
  const row = page.locator('[data-drive-row]', { hasText: 'Plan' });
  await row.waitFor();
  await page.evaluate(`waited = 0; addEventListener('click', () => {
    const clicked = ${NOW};
    const look = () => {
      if (document.querySelector('.doc-pane[aria-busy="false"] iframe')) waited = ${NOW} - clicked;
      else requestAnimationFrame(look);
    };
    look();
  }, { capture: true, once: true })`);
  await row.dblclick();
  return figure(page, 'waited');
}

/** Once there is one. Asked by the clock, as a still page may get no frames, and from outside, as a preview runs no texts as code. */
async function figure(page: Page, expression: string): Promise<number> {
  for (;;) {
    const found = Number(await page.evaluate(expression));
    if (found) return found;
    await page.waitForTimeout(50);
  }
}

async function onService<T>(measure: (service: SampleService) => Promise<T>): Promise<T> {
  const service = await startSampleService();
  try {
    return await measure(service);
  } finally {
    await service.end();
  }
}

function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 1]!;
}
