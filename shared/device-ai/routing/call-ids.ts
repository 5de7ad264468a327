// The names by which routing knows the AI calls that go to routes of the service. A route that answers several kinds of
// question has a name for each.

/** Those by which Vyr writes along. */
export const AC_CALL = {
  nextBlockGap: 'autocomplete.gap',
  nextBlockAsked: 'autocomplete.asked',
  word: 'autocomplete.word',
  sentence: 'autocomplete.sentence',
  paragraph: 'autocomplete.paragraph',
  nextBlock: 'autocomplete.block',
  nextBlockBoxes: 'autocomplete.boxes',
  smartIdeas: 'autocomplete.ideas',
  describe: 'autocomplete.describe',
} as const;

const ROUTE_CALL: Readonly<Record<string, string>> = {
  '/chat/send': 'chat.assistant',
  '/chat/stop': 'chat.assistant',
  '/ai/page-edit-inline': 'chat.page-edit-inline',
  '/ai/doc-autocomplete/context': AC_CALL.nextBlock,
  '/ai/doc-autocomplete/stream': AC_CALL.nextBlock,
  '/ai/doc-autocomplete/outcome': AC_CALL.nextBlock,
  '/ai/image/draw': 'image-gen.draw',
};

const AREA_NAMES: Readonly<Record<string, string>> = { 'doc-autocomplete': 'autocomplete', 'doc-tools': 'doc' };

/** `route` as it stands below the API's base, or with it. */
export function deviceCallId(route: string, body: unknown): string {
  const path = route.replace(/^\/api\/v1(?=\/)/, '').replace(/\?.*/s, '');
  const { jobs, kind, source } = (body ?? {}) as { jobs?: unknown; kind?: unknown; source?: unknown };
  if (path === '/ai/element-create') return elementCallId(String(kind), source);
  if (Object.hasOwn(ROUTE_CALL, path)) return ROUTE_CALL[path]!;
  const [area = '', task = ''] = path.replace(/^\/(?:ai\/)?/, '').split('/');
  const job = task === 'suggestions' && Array.isArray(jobs) && jobs.length === 1 ? String(jobs[0]) : task;
  const name = Object.hasOwn(AREA_NAMES, area) ? AREA_NAMES[area]! : area;
  return job ? `${name}.${job}` : name;
}

const MADE_KINDS = ['table', 'chart', 'form', 'quiz', 'diagram', 'figure', 'simulation', 'game', 'audio'];

/** The call that makes an element of this kind. `source` tells where a picture or video comes from. */
export function elementCallId(kind: string, source?: unknown): string {
  if (kind === 'image') return `element-create.image${source === 'search' ? '.search' : ''}`;
  if (kind === 'video') return source === 'explainer' ? 'motion.explainer' : 'element-create.video.search';
  return `element-create.${MADE_KINDS.includes(kind) ? kind : 'custom'}`;
}
