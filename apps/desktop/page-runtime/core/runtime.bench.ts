// What the runtime costs on a page of 10,000 elements: its start, and the pointer moving over the page. Both run in a
import type { Measure } from '#shared/measure.ts';

// frame of their own, as in the editor; the references do the least that such a page needs in a frame without it.

export const measures: Measure[] = [
  {
    name: 'Runtime start on 10,000 elements until a click is answered, ms',
    async run() {
      const plain = await openFrame();
      const reference = timed(() => markAll(plain.contentDocument!));
      const frame = await openFrame();
      return { ours: await startRuntime(frame), reference, aim: { under: 100 } };
    },
  },
  {
    name: 'Pointer moves over 10,000 elements, script time per frame, ms',
    async run() {
      const plain = await openFrame();
      const reference = await moveOver(plain);
      const frame = await openFrame();
      await startRuntime(frame);
      return { ours: await moveOver(frame), reference, aim: { under: 2 } };
    },
  },
];

const RUNTIME = '/apps/desktop/page-runtime';

/** A section with 2,500 articles of four elements each. */
const PAGE = `<main>${Array.from(
  { length: 2500 },
  (_, i) => `<article><h2>Tree ${i}</h2><p>Apples from the <em>north</em> side.</p></article>`,
).join('')}</main>`;

async function openFrame(): Promise<HTMLIFrameElement> {
  const frame = document.createElement('iframe');
  frame.style.cssText = 'position:fixed;inset:0;width:1000px;height:800px;border:0';
  frame.src = `${location.pathname}?mode=edit`;
  document.body.append(frame);
  await new Promise((loaded) => frame.addEventListener('load', loaded, { once: true }));
  frame.contentDocument!.body.innerHTML = PAGE;
  frame.contentDocument!.body.getBoundingClientRect();
  return frame;
}

/** Everything is loaded before the clock starts, the start script included; what is measured is the start itself. */
async function startRuntime(frame: HTMLIFrameElement): Promise<number> {
  const inside = frame.contentWindow as Window & { eval(code: string): Promise<unknown> };
  const source = await (await fetch(`${RUNTIME}/start-runtime.ts`)).text();
  const parts = [...source.matchAll(/from\s*"(\/[^"]+)"/g)].map((match) => match[1]!);
  await inside.eval(`Promise.all(${JSON.stringify(parts)}.map((part) => import(part)))`);
  const absolute = source.replace(/(from\s*")\//g, `$1${location.origin}/`);
  const script = URL.createObjectURL(new Blob([absolute], { type: 'text/javascript' }));
  const answered = nextMessage(frame, 'element-selected');
  const begun = performance.now();
  await inside.eval(`import('${script}')`);
  frame
    .contentDocument!.querySelector('p')!
    .dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1 }));
  await answered;
  return performance.now() - begun;
}

function nextMessage(frame: HTMLIFrameElement, channel: string): Promise<void> {
  return new Promise((heard) => {
    addEventListener('message', function hear({ source, data }) {
      if (source !== frame.contentWindow || data?.channel !== channel) return;
      removeEventListener('message', hear);
      heard();
    });
  });
}

/** The median over the moves: from the event to the end of the work that it left for the next frame. */
async function moveOver(frame: HTMLIFrameElement): Promise<number> {
  const page = frame.contentWindow!;
  const times: number[] = [];
  for (let i = 0; i < 120; i++) {
    const x = 40 + ((i * 37) % 300);
    const y = 20 + ((i * 53) % 700);
    const target = page.document.elementFromPoint(x, y) ?? page.document.body;
    const move = new (page as Window & typeof globalThis).MouseEvent('mousemove', {
      bubbles: true,
      clientX: x,
      clientY: y,
    });
    times.push(
      await new Promise<number>((done) => {
        let begun = 0;
        let spent = 0;
        page.requestAnimationFrame(() => {
          begun = performance.now();
        });
        spent = timed(() => {
          target.dispatchEvent(move);
          target.getBoundingClientRect();
        });
        page.requestAnimationFrame(() => done(spent + performance.now() - begun));
      }),
    );
  }
  return times.sort((a, b) => a - b)[times.length >> 1]!;
}

function markAll(doc: Document): void {
  for (const el of doc.body.querySelectorAll('*')) el.setAttribute('data-mark', '1');
}

function timed(work: () => void): number {
  const begun = performance.now();
  work();
  return performance.now() - begun;
}
