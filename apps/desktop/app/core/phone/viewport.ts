// Inside the phone program the app fills the whole screen, under the status bar too, and is never zoomed.

const OURS = ['viewport-fit=cover', 'maximum-scale=1', 'user-scalable=no'];

export function applyAppViewport(page: Document = document): void {
  const meta = page.querySelector<HTMLMetaElement>('meta[name="viewport"]');
  if (!meta) return;
  const others = meta.content
    .split(',')
    .map((entry) => entry.trim())
    .filter((entry) => entry && !/^(?:viewport-fit|maximum-scale|user-scalable)\s*=/i.test(entry));
  meta.content = [...others, ...OURS].join(', ');
}
