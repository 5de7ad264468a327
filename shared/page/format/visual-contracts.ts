// The kinds of page that the editor knows more about than plain HTML. A page declares one on its root, and the
// contract says what its objects are, how they are placed and how the editor pages through them.

/** The attribute in which a page's root names its contract. */
export const VISUAL_CONTRACT_ATTR = 'data-lx-visual';

/** Root attributes without value that stand beside the marker. */
export const PRESENTATION_ROOT_ATTR = 'data-lumivex-presentation';
export const SHEET_ROOT_ATTR = 'data-lx-sheet';

/** Objects that stand directly in a page's container since before objects had markup of their own. */
export const LEGACY_ELEMENT_ROOT =
  'figure, picture, img, svg, canvas, video, audio, iframe, object, form, [data-lx-viz], [data-lx-draw]';

export interface VisualContract {
  /** A name, "@" and a version. */
  id: string;
  /** The attribute that declares the contract. */
  marker: string;
  /** `wrapper`: an attribute without value that the root carries beside the marker. */
  shell?: { wrapper: string };
  editorProfile: EditorProfile;
  /** Address of the stylesheet that pages of this contract link. */
  renderCss: string;
  /** Address of a script that they load, deferred. */
  renderRuntime?: string;
  /** Pieces that blank and generated pages are made of. */
  genSkeleton?: { id: string; html: string }[];
}

/** How the editor treats the objects of a page. */
export interface EditorProfile {
  /** Selects the element that holds the objects. */
  container: string;
  /** Selects the objects. */
  element: string;
  /** What a click takes: a caret, the container's direct child, or a block inside a placed object. */
  selectionUnit: 'caret' | 'element' | 'block';
  /** How objects are placed: in percent of the container, in the cells of a grid, or in the flow of the text. */
  coordinate: 'absolute-percent' | 'grid-cells' | 'flow';
  /** Moves stay inside the container. */
  bounds?: 'clamp-to-container';
  /** Keys that work on a selected object: the arrows move it, the layer commands restack it. */
  controls: ObjectControl[];
  /** What an object is drawn to while it is dragged. */
  snap: SnapTarget[];
  /** Where new objects go; the container around the selection unless told otherwise. */
  insert?: { target: 'caret' | 'enclosing-container' };
  shell?: PageShell;
}

export type ObjectControl = 'arrow-nudge' | 'z-order';
export type SnapTarget = 'container-center' | 'container-thirds' | 'container-margins' | 'siblings';

/** How the editor pages through the document. */
export interface PageShell {
  navigator: 'filmstrip' | 'tabs';
  unit: 'slide' | 'tab';
  paging: 'stage';
  /** The attribute by which older pages without a marker are known. */
  wrapper?: string;
}

/** What a canvas of freely placed objects offers. */
const PLACED_OBJECTS = {
  selectionUnit: 'element',
  coordinate: 'absolute-percent',
  bounds: 'clamp-to-container',
  controls: ['arrow-nudge', 'z-order'],
  snap: ['container-center', 'container-thirds', 'container-margins', 'siblings'],
} as const satisfies Partial<EditorProfile>;

/** What a page of running text offers. */
const TEXT_FLOW = {
  element: '[data-lx-object]',
  selectionUnit: 'caret',
  coordinate: 'flow',
  controls: [],
  snap: [],
  insert: { target: 'caret' },
  shell: { navigator: 'tabs', unit: 'tab', paging: 'stage' },
} as const satisfies Partial<EditorProfile>;

export const PRESENTATION_V1: VisualContract = {
  id: 'presentation@v1',
  marker: VISUAL_CONTRACT_ATTR,
  shell: { wrapper: PRESENTATION_ROOT_ATTR },
  editorProfile: {
    container: '[data-lumivex-slide][data-lumivex-canvas]',
    element: '[data-lumivex-box]',
    ...PLACED_OBJECTS,
    shell: { navigator: 'filmstrip', unit: 'slide', paging: 'stage', wrapper: PRESENTATION_ROOT_ATTR },
  },
  renderCss: '/static/presentation/presentation-widget.css',
  renderRuntime: '/static/presentation/presentation-widget.js',
  genSkeleton: [
    {
      id: 'title',
      html:
        '<section data-lumivex-slide data-lumivex-canvas data-slide-role="cover">' +
        '<div data-lumivex-box style="left:6%;top:30%;width:80%;height:46%"><h1></h1></div>' +
        '<div data-lumivex-box style="left:6%;top:80%;width:64%;height:12%"><p></p></div>' +
        '</section>',
    },
    {
      id: 'title-body',
      html:
        '<section data-lumivex-slide data-lumivex-canvas>' +
        '<div data-lumivex-box style="left:6%;top:9%;width:88%;height:16%"><h2></h2></div>' +
        '<div data-lumivex-box style="left:6%;top:30%;width:76%;height:60%"><ul><li></li></ul></div>' +
        '</section>',
    },
  ],
};

export const FLUID_V1: VisualContract = {
  id: 'fluid@v1',
  marker: VISUAL_CONTRACT_ATTR,
  editorProfile: {
    container: '[data-lx-visual="fluid@v1"]',
    element: '[data-lx-visual="fluid@v1"] > *',
    selectionUnit: 'block',
    coordinate: 'grid-cells',
    controls: [],
    snap: [],
  },
  renderCss: '/static/fluid/fluid-widget.css',
};

export const DOC_V1: VisualContract = {
  id: 'doc@v1',
  marker: VISUAL_CONTRACT_ATTR,
  editorProfile: { container: '[data-lx-doc-tab]', ...TEXT_FLOW },
  renderCss: '/static/doc/doc-widget.css',
};

export const SHEET_V1: VisualContract = {
  id: 'sheet@v1',
  marker: VISUAL_CONTRACT_ATTR,
  shell: { wrapper: SHEET_ROOT_ATTR },
  editorProfile: { container: '[data-lx-sheet-tab]', ...TEXT_FLOW },
  renderCss: '/static/sheet/sheet-widget.css',
};

export const DRAW_V1: VisualContract = {
  id: 'draw@v1',
  marker: VISUAL_CONTRACT_ATTR,
  editorProfile: {
    container: '[data-lx-draw]',
    element: '[data-lx-shape], [data-lx-line], [data-lx-draw-image]',
    ...PLACED_OBJECTS,
  },
  renderCss: '/static/draw/draw-widget.css',
};

/** By id, in the order in which they are tried. */
export const VISUAL_CONTRACTS: Readonly<Record<string, VisualContract>> = Object.fromEntries(
  [PRESENTATION_V1, FLUID_V1, DOC_V1, SHEET_V1, DRAW_V1].map((contract) => [contract.id, contract]),
);

export function getVisualContract(id: string | null | undefined): VisualContract | null {
  return id && Object.hasOwn(VISUAL_CONTRACTS, id) ? VISUAL_CONTRACTS[id]! : null;
}

/** Selects the roots that declare the contract. */
export function contractSelector(contract: VisualContract): string {
  return `[${contract.marker}="${contract.id}"]`;
}

/** Selects the roots of decks, older ones without a marker included. */
export const PRESENTATION_ROOT_SELECTOR = `[${PRESENTATION_ROOT_ATTR}],${contractSelector(PRESENTATION_V1)}`;

/** The contract that a page's text declares, or null. The test is on the text: a mention in a comment counts. */
export function contractFromHtml(html: string): VisualContract | null {
  if (!html) return null;
  for (const contract of Object.values(VISUAL_CONTRACTS)) {
    if (html.includes(`${contract.marker}="${contract.id}"`)) return contract;
  }
  const isOlderDeck = html.includes(PRESENTATION_ROOT_ATTR) && html.includes('data-lumivex-slide');
  return isOlderDeck ? PRESENTATION_V1 : null;
}
