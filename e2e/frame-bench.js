// A bench for the page runtime: one editing frame, the messages that it posts, and a line to send it any message.
//
//   npm run build && npx vite --open /e2e/frame-bench.html
//
// The same file is the page in the frame (`?mode=edit`): it loads the runtime first, as a served page does, and then
// writes the page that was chosen.

const PAGES = {
  web: `<style>body{font:17px/1.6 Georgia,serif;max-width:720px;margin:40px auto;padding:0 24px;color:#22262a}
      a{color:#0f766e} button{font:inherit;padding:6px 14px} button:hover{background:#d7f0ec} td,th{border:1px solid #ccc;padding:6px 12px}</style>
    <h1>Harvest on the hill</h1>
    <p>The first apples came down on a <em>windy</em> Thursday, a week before anyone had looked for the baskets.</p>
    <p>Neighbours brought ladders, and <a href="guests.html">a list of guests</a> grew on the kitchen door.</p>
    <p><button onclick="this.textContent='Thank you'">Say you will come</button>
      <a href="mailto:orchard%40example.org?subject=Hello">Write to us</a>
      <select><option>Saturday</option><option>Sunday</option></select></p>
    <table><tr><th>Tree</th><th>Baskets</th></tr><tr><td>Russet</td><td>14</td></tr></table>
    <img src="missing.jpg" alt="The old press" width="320" height="180">`,
  document: `<link rel="stylesheet" href="/dist/static/doc/doc-widget.css">
    <article data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="paged">
    <section data-lx-doc-tab data-lx-doc-tab-title="Letter">
    <h1>Harvest on the hill</h1><p>The first apples came down on a windy Thursday.</p><p>Neighbours brought ladders.</p>
    </section></article>`,
  deck: `<link rel="stylesheet" href="/dist/static/presentation/presentation-widget.css">
    <main data-lx-visual="presentation@v1" data-lumivex-presentation><section data-lumivex-slide data-lumivex-canvas
      style="position:relative;aspect-ratio:16/9;background:#14212b;color:#fff;container-type:inline-size">
    <div data-lumivex-box style="position:absolute;left:8%;top:20%;width:60%;height:20%"><h1>Harvest on the hill</h1></div>
    <div data-lumivex-box style="position:absolute;left:8%;top:50%;width:40%;height:30%"><ul><li>Ladders</li><li>Baskets</li></ul></div>
    </section></main>`,
  long: `<link rel="stylesheet" href="/dist/static/doc/doc-widget.css">
    <article data-lx-visual="doc@v1" data-lx-doc data-lx-doc-mode="paged"><section data-lx-doc-tab>${Array.from(
      { length: 10000 },
      (_, i) => `<p>Paragraph ${i + 1}: apples, baskets and ladders on the hill.</p>`,
    ).join('')}</section></article>`,
};

const params = new URLSearchParams(location.search);

if (params.get('mode') === 'edit') {
  document.write(
    `<script src="/dist/static/iframe-preload.js"></scr${'ipt'}>${PAGES[params.get('page') ?? 'web']}`,
  );
} else {
  addEventListener('DOMContentLoaded', () => showBench(params.get('page') ?? 'web'));
}

function showBench(page) {
  document.body.innerHTML = `<style>
    body{margin:0;display:grid;grid-template:100% / 1fr 420px;height:100vh;font:13px/1.5 system-ui,sans-serif}
    iframe{border:0;width:100%;height:100%;grid-area:1/1} aside{grid-area:1/2;z-index:1} aside{display:flex;flex-direction:column;gap:8px;padding:12px;background:#f4f5f6;min-width:0;min-height:0}
    ol{flex:1;overflow:auto;margin:0;padding:0;list-style:none} li{padding:4px 0;border-top:1px solid #dfe2e5;overflow-wrap:anywhere}
    form{display:flex;gap:6px} input{flex:1;min-width:0} b{color:#0f766e}</style>
    <iframe title="Edited page" src="?mode=edit&page=${page}"></iframe>
    <aside><nav>${Object.keys(PAGES)
      .map((name) => `<a href="?page=${name}">${name}</a>`)
      .join(' · ')}</nav>
    <form><input name="channel" placeholder="channel" value="doc:configure"><input name="args" placeholder="arguments as JSON" value='[{"enabled":true}]'><button>Send</button></form>
    <ol></ol></aside>`;
  const frame = document.querySelector('iframe').contentWindow;
  const list = document.querySelector('ol');
  const send = (channel, ...args) =>
    frame.postMessage({ type: 'veskarune-ipc', channel, args }, location.origin);
  const zoom = zoomFrame(document.querySelector('iframe'), page === 'deck' ? 'stage' : 'frame', send);
  addEventListener('message', ({ source, data }) => {
    if (source !== frame || data?.type !== 'veskarune-ipc') return;
    zoom(data.channel, data.args[0]);
    const line = document.createElement('li');
    line.innerHTML = '<b></b> <span></span>';
    line.firstChild.textContent = data.channel;
    line.lastChild.textContent = JSON.stringify(data.args[0] ?? '').slice(0, 600);
    list.prepend(line);
    if (data.channel !== 'frame:ready' || page === 'web') return;
    send(page === 'deck' ? 'deck:configure' : 'doc:configure', { enabled: true });
  });
  document.querySelector('form').addEventListener('submit', (event) => {
    event.preventDefault();
    const { channel, args } = event.target.elements;
    send(channel.value, ...JSON.parse(args.value || '[]'));
  });
}

// The shell's part in zooming, as simple as it can be: it scales the frame, or tells a deck the size of its slide.
function zoomFrame(iframe, mode, send) {
  let level = 1;
  let fit = 1;
  const apply = (anchor) => {
    if (mode === 'frame') {
      Object.assign(iframe.style, { width: `${100 / level}%`, height: `${100 / level}%` });
      Object.assign(iframe.style, { transform: `scale(${level})`, transformOrigin: '0 0' });
    }
    send('view-zoom:set', { mode, zoom: level, anchor, animate: true });
  };
  const to = (next, anchor) => {
    level = Math.min(4, Math.max(0.25, next));
    apply(anchor);
  };
  return (channel, told) => {
    if (channel === 'frame:ready') apply();
    if (channel === 'view-zoom:metrics' && told.fit) {
      if (level === fit || fit === 1) queueMicrotask(() => Math.abs(level - told.fit) > 0.001 && to(told.fit));
      fit = told.fit;
    }
    if (channel === 'view-zoom:key')
      to({ in: level * 1.25, out: level / 1.25, reset: mode === 'stage' ? fit : 1 }[told.action]);
    if (channel === 'view-zoom:wheel') to(level * 1.0015 ** -told.deltaY, { x: told.x, y: told.y });
  };
}
