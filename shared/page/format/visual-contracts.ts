// The kinds of page that the editor knows more about than plain HTML. A page declares one on its root, and the
// contract says what its objects are, how they are placed and how the editor pages through them.

/** The attribute in which a page's root names its contract. */
export const VISUAL_CONTRACT_ATTR = 'data-lx-visual';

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
  controls: ObjectControl[];
  /** What an object is drawn to while it is dragged. */
  snap: SnapTarget[];
  /** Where new objects go: the container around the selection, unless told otherwise. */
  insert?: { target: 'caret' | 'enclosing-container' };
  shell?: PageShell;
}

export type ObjectControl = 'arrow-nudge' | 'z-order';
export type SnapTarget = 'center' | 'edges' | 'siblings';

/** How the editor pages through the document. */
export interface PageShell {
  navigator: 'filmstrip' | 'tabs';
  unit: 'slide' | 'tab';
  paging: 'stage';
  /** The attribute that marks the element around all units. */
  wrapper?: string;
}
