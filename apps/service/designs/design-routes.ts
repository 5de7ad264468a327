// The gallery of designs: three samples for documents, each shown by a page that wears it. Anybody may look at them.
import { DOC_V1 } from '#shared/page/format/visual-contracts.ts';
import { type Area, everybody } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';

const TAB = '[data-lx-doc-tab]';

const DESIGNS = [
  {
    slug: 'journal',
    displayName: 'Journal',
    css: `[data-lx-doc] { --lx-doc-font: Charter, Georgia, "Noto Serif", "Liberation Serif", serif; }
${TAB} > h1:first-child { margin-bottom: 22pt; font-size: 34pt; font-weight: 400; text-align: center; }
${TAB} h1 + p { font-style: italic; text-align: center; }
${TAB} h2 { font-style: italic; font-weight: 400; }`,
  },
  {
    slug: 'report',
    displayName: 'Report',
    css: `${TAB} > h1:first-child { padding-bottom: 12pt; border-bottom: 3pt solid var(--lx-doc-link); }
${TAB} h2 { color: var(--lx-doc-link); font-size: 12.5pt; letter-spacing: 0.08em; text-transform: uppercase; }`,
  },
  {
    slug: 'notebook',
    displayName: 'Notebook',
    css: `[data-lx-doc] { --lx-doc-heading-font: var(--lx-doc-code-font); }
${TAB} > h1:first-child { font-size: 26pt; }
${TAB} h2 { padding: 4pt 10pt; border-inline-start: 3pt solid var(--lx-doc-link); background: var(--lx-doc-soft); font-size: 14pt; }`,
  },
];

export function designsArea(): Area {
  return {
    routes: {
      'GET /templates/popular': everybody(({ query }) => {
        const offered = (query.get('visualFormat') ?? DOC_V1.id) === DOC_V1.id ? DESIGNS : [];
        const results = offered
          .filter(({ slug }) => slug.includes(query.get('q')?.toLowerCase() ?? ''))
          .map(({ slug, displayName }) => ({
            slug,
            displayName,
            previewUrl: `/api/v1/templates/${slug}/preview`,
          }));
        return { enabled: true, results, matchCount: results.length, hasMore: false };
      }),
      'GET /templates/:design/preview': everybody(({ param }) => {
        const design = DESIGNS.find(({ slug }) => slug === param('design'));
        const headers = { 'Content-Type': 'text/html; charset=utf-8' };
        return design ? new Response(previewPage(design), { headers }) : refusal(404, 'Not Found');
      }),
    },
  };
}

function previewPage({ displayName, css }: (typeof DESIGNS)[number]): string {
  const words =
    '<p>The stalls open at ten. Bring what you have made, and stay for the music in the evening.</p>';
  return `<!doctype html>
<html lang="en"><head><meta charset="utf-8"><title>${displayName}</title>
<link rel="stylesheet" href="${DOC_V1.renderCss}">
<style data-lx-sk-css>html { overflow: hidden; zoom: 1.4; }</style>
<style>${css}</style></head>
<body><article data-lx-visual="${DOC_V1.id}" data-lx-doc><section data-lx-doc-tab>
<h1>${displayName}</h1>${words}<h2>Morning</h2>${words}<h2>Evening</h2>${words}
</section></article></body></html>`;
}
