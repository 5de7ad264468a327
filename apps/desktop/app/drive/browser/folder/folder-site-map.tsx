// The drive's map of a folder: its home page in the middle, every other page around it, and a tile that adds one.
import {
  type Edge,
  Handle,
  type Node,
  type NodeProps,
  Panel,
  Position,
  ReactFlow,
  useReactFlow,
  useViewportStore,
} from '@xyflow/react';
import '@xyflow/react/dist/base.css';
import { Maximize, Minus, Plus } from 'lucide-react';
import { type CSSProperties, type ReactNode, useEffect } from 'react';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { prefersReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { DriveItem } from '../../model/drive-item.ts';
import { isHomeItem, isPageItem } from './folder-pages.ts';
import { PageTile, type PageTileProps } from './page-tile.tsx';
import { computeLayout, MOST_MAPPED, type Place, placesAround } from './site-map-layout.ts';
import './folder-site-map.css';

export interface FolderSiteMapProps extends Pick<PageTileProps, 'onOpen' | 'onMenu'> {
  /** What the folder holds; its pages are drawn, in this order. */
  items: readonly DriveItem[];
  /** Without it there is no add tile. */
  onAdd?(): void;
}

/**
 * Turns the items into nodes and edges at each render and hands them to React Flow, which keeps no
 * changes of its own: dragging, connecting, selecting and its keyboard handling are off, so clicks
 * and focus belong to the tiles.
 */
export function FolderSiteMap({ items, ...doors }: FolderSiteMapProps): ReactNode {
  const { t } = useTranslation();
  const pages = items.filter(isPageItem);
  // The home is kept wherever it stands in the order, since the map is built around it; the map
  // can therefore hold more than MOST_MAPPED pages. When pages are left out, the note gives both
  // numbers.
  const mapped = pages.filter((page, at) => at < MOST_MAPPED || isHomeItem(page));
  const { nodes, edges } = graphOf(mapped, doors, t('folderHub.addPage'));
  return (
    <div className="sm" role="group" aria-label={t('drive.viewMap')} dir="ltr">
      <ReactFlow
        nodes={nodes}
        edges={edges}
        nodeTypes={NODE_KINDS}
        nodeOrigin={CENTRE}
        minZoom={0.1}
        maxZoom={1.5}
        nodesDraggable={false}
        nodesConnectable={false}
        nodesFocusable={false}
        edgesFocusable={false}
        elementsSelectable={false}
        zoomOnDoubleClick={false}
        panOnScroll={true}
        disableKeyboardA11y={true}
        deleteKeyCode={null}
        panActivationKeyCode={null}
        fitView={true}
        fitViewOptions={FIT}
      >
        <Zoom count={nodes.length} />
        {(pages.length === 0 || mapped.length < pages.length) && (
          <Panel position="top-center" className="sm-note">
            {t(pages.length === 0 ? 'folderHub.noPages' : 'folderHub.someMapped', {
              shown: mapped.length,
              count: pages.length,
            })}
          </Panel>
        )}
      </ReactFlow>
    </div>
  );
}

type PageNodeType = Node<{ tile: PageTileProps }, 'page'>;
type AddNodeType = Node<{ width: number; minH: number; label: string; onAdd(): void }, 'add'>;

/**
 * React Flow ties edges to handles, so a page has one of each type: the home uses its source, the
 * pages around it their target. Neither can be pulled to make a new edge.
 */
function PageNode({ data }: NodeProps<PageNodeType>): ReactNode {
  return (
    <>
      <Handle type="source" position={Position.Top} isConnectable={false} />
      <Handle type="target" position={Position.Top} isConnectable={false} />
      <PageTile {...data.tile} />
    </>
  );
}

function AddNode({ data: { width, minH, label, onAdd } }: NodeProps<AddNodeType>): ReactNode {
  // The lettering shrinks with the tile, but not below 12 pixels: a width of 200 gives 16, a width
  // of 100 would give 8 and gets 12.
  const fontSize = Math.max(12, Math.round(width * 0.082));
  return (
    <button
      type="button"
      className="sm-add"
      style={{ width, minHeight: minH, fontSize }}
      onClick={() => onAdd()}
    >
      <Plus size={width * 0.13} aria-hidden="true" />
      {label}
    </button>
  );
}

/**
 * Kept outside the component because React Flow expects the same object at each render. The keys
 * are the type names that graphOf gives its nodes.
 */
const NODE_KINDS = { page: PageNode, add: AddNode };
/**
 * A position means the centre of a node, not its corner: a home 200 wide at x 0 reaches from -100
 * to 100.
 */
const CENTRE: [number, number] = [0.5, 0.5];
const MIDDLE: Place = { x: 0, y: 0 };
/**
 * Fitting stops at natural size, so a map of one page isn't blown up, though the person may zoom
 * in to 1.5. The padding is deepest at the bottom, where the zoom buttons stand.
 */
const FIT = { padding: { x: '20px', top: '24px', bottom: '64px' }, maxZoom: 1 } as const;

/**
 * Lets computeLayout choose the home and the sizes, then gives each other page a place around it
 * and an edge to it. It relies on there being a home whenever there are spokes.
 */
function graphOf(
  pages: DriveItem[],
  { onOpen, onMenu, onAdd }: Omit<FolderSiteMapProps, 'items'>,
  addLabel: string,
): { nodes: (PageNodeType | AddNodeType)[]; edges: Edge[] } {
  const layout = computeLayout(pages.map((item) => ({ item, isHome: isHomeItem(item) })));
  const { home, spokes, spokeW, spokeH } = layout;
  // The add tile needs one place more. The spokes take theirs from the front and the add tile
  // takes the last; without a home the only place is the middle, where the add tile then stands
  // alone.
  const places = home ? placesAround(layout, layout.n + (onAdd ? 1 : 0)) : [MIDDLE];

  const pageNode = (item: DriveItem, position: Place, width: number, height: number, pictureHeight: number) => {
    // The cast is needed because CSSProperties doesn't know custom properties.
    const style = { width, height, '--picture-height': `${pictureHeight}px` } as CSSProperties;
    const data = { tile: { item, style, onOpen, onMenu } };
    // With its sizes known, a node that is given anew needs no measuring, and its edges stay.
    return { id: item.path, type: 'page', position, width, height, measured: { width, height }, data } as const;
  };
  const nodes: (PageNodeType | AddNodeType)[] = [
    ...(home ? [pageNode(home.item, MIDDLE, layout.hubW, layout.hubH, layout.hubThumbH)] : []),
    ...spokes.map(({ item }, at) => pageNode(item, places[at]!, spokeW, spokeH, layout.spokeThumbH)),
  ];
  // As large as a spoke, though only its least height is set, so a long label can make it taller.
  if (onAdd) {
    const data = { width: spokeW, minH: spokeH, label: addLabel, onAdd };
    const size = { width: spokeW, height: spokeH };
    nodes.push({ id: 'add', type: 'add', position: places.at(-1)!, ...size, measured: size, data });
  }
  // Each spoke has exactly one edge, so its path serves as the edge's id too.
  const edges = spokes.map(({ item: { path } }) => ({
    id: path,
    source: home!.item.path,
    target: path,
    type: 'straight',
    style: { strokeWidth: layout.edgeW },
    domAttributes: { 'aria-hidden': true },
  }));
  return { nodes, edges };
}

/** The whole map comes into view again when it grows or its room changes. */
function Zoom({ count }: { count: number }): ReactNode {
  const { t } = useTranslation();
  // This hook works only inside React Flow, which is why Zoom is a child of it and not a sibling.
  const { zoomIn, zoomOut, fitView } = useReactFlow();
  // As a string, the size stays equal until a number changes: from 800×600 to 800×500 the effect
  // below runs again, while panning and zooming leave the person's view alone.
  const room = useViewportStore(({ width, height }) => `${width}×${height}`);
  // biome-ignore lint/correctness/useExhaustiveDependencies: they only say when.
  useEffect(() => void fitView(FIT), [count, room]);
  // For the buttons only; the effect above fits the map at once, without gliding.
  const glide = { duration: prefersReducedMotion() ? 0 : 180 };
  return (
    <Panel position="bottom-left" className="sm-zoom">
      <IconButton label={t('folderHub.zoomOut')} onClick={() => void zoomOut(glide)}>
        <Minus size={16} aria-hidden="true" />
      </IconButton>
      <IconButton label={t('folderHub.zoomIn')} onClick={() => void zoomIn(glide)}>
        <Plus size={16} aria-hidden="true" />
      </IconButton>
      <IconButton label={t('folderHub.fit')} onClick={() => void fitView({ ...FIT, ...glide })}>
        <Maximize size={16} aria-hidden="true" />
      </IconButton>
    </Panel>
  );
}
