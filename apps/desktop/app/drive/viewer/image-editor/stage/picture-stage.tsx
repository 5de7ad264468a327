// The picture as large as its room allows, and the layers that lie on it: marking or adjusting, the signs of work and
// of a change that has landed, and the version before it to compare with.
import { type CSSProperties, type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { leafOf } from '#shared/files/drive-path.ts';
import type { PictureSize } from '#shared/service/image-routes.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import type { DecodedPicture } from '../decode-picture.ts';
import { emptyRecipe, orientedSize, outputSize } from '../recipe.ts';
import { toUnit } from '../spot-shape.ts';
import type { Studio } from '../use-studio.ts';
import { AdjustStage } from './adjust-stage.tsx';
import { placedAt } from './dragging.ts';
import { PictureCanvas } from './picture-canvas.tsx';
import { SpotStage } from './spot-stage.tsx';
import './stage.css';

/**
 * Measures the room, fits the current version of the picture into it and stacks the layers in a
 * box of exactly that size. Nothing is drawn until the first measurement arrives. The studio holds
 * the state that decides which layers are there, and the layers report back through `choose`,
 * `setRecipe` and `goVersion`; only the measured size and the place of the compare handle are kept
 * here.
 */
export function PictureStage({ studio }: { studio: Studio }): ReactNode {
  const room = useRef<HTMLDivElement>(null);
  const space = useSize(room);
  return (
    <div ref={room} className="ie-room">
      {space && <Layers studio={studio} box={fitted(shownSize(studio), space)} />}
    </div>
  );
}

/**
 * One object for all renders: `PictureCanvas` compares its fields by identity, so it neither cuts
 * nor colours the pixels again without need.
 */
const AS_IT_IS = emptyRecipe();
/** A small picture is shown larger, to be worked on, but not until it is a blur. */
const MOST_ENLARGED = 4;

function Layers({ studio, box }: { studio: Studio; box: PictureSize }): ReactNode {
  const { t } = useTranslation();
  const { cur, tab, scope, shapes, working, compare, hasLanded, choose } = studio;
  const name = leafOf(cur.key);
  // The first version has none before it: at 0 the index is -1, which gives undefined, and no
  // comparison is shown.
  const before = compare ? studio.versions[studio.at - 1] : undefined;
  // Marking stops during a comparison, so that the pointer moves the compare handle and doesn't
  // draw.
  const isMarking = tab === 'spot' && scope === 'spot' && !before;
  const isUntouched = !working && !studio.dirty && shapes.length === 0;
  // The chip goes as soon as new work, an adjustment or a shape begins. It doesn't depend on
  // `compare`, because its button must stay to end the comparison. The coaching chip asks for
  // `!hasLanded`, so the two never show together.
  const showsResult = hasLanded && isUntouched;

  // `dir="ltr"` keeps the fractions counting from the left in every language. During work the
  // picture's layer is inert, while `SpotStage` stays and is told through `isEnabled`.
  return (
    <div className="ie-picture" style={box} dir="ltr">
      <div className="ie-layer" inert={working !== null}>
        {tab === 'adjust' && !before ? (
          <AdjustStage
            {...studio}
            picture={cur.picture}
            name={name}
            box={box}
            onRecipe={studio.setRecipe}
            onChooseLabel={(labelId) => choose({ labelId, tool: 'text' })}
          />
        ) : (
          <PictureCanvas picture={cur.picture} recipe={AS_IT_IS} box={box} label={name} />
        )}
      </div>
      {isMarking && (
        <SpotStage
          isEnabled={!working}
          pen={studio.pen}
          shapes={shapes}
          box={box}
          onShapes={(all) => choose({ shapes: all })}
        />
      )}
      {working && (
        <div className="ie-layer ie-working" data-kind={working} style={clippedTo(studio.workingMask)} />
      )}
      {hasLanded && <div className="ie-layer ie-glow" style={clippedTo(cur.spot?.mask)} />}
      {showsResult && !before && tab === 'spot' && cur.spot?.bounds && (
        <div className="ie-changed" style={placedAt(cur.spot.bounds)}>
          <span>{t('imageEditor.changedHere')}</span>
        </div>
      )}
      {before && <CompareView before={before.picture} box={box} />}
      {showsResult && (
        <div className="ie-chip">
          <ChipText name={`imageEditor.landed.${cur.kind}`} />
          <button type="button" aria-pressed={compare} onClick={() => choose({ compare: !compare })}>
            {t('imageEditor.compare')}
          </button>
          <button type="button" onClick={() => void studio.goVersion(studio.at - 1)}>
            {t('imageEditor.takeBack')}
          </button>
        </div>
      )}
      {isMarking && isUntouched && !hasLanded && (
        <div className="ie-chip ie-coach">
          <ChipText name={`imageEditor.coach.${studio.pen.tool}`} />
        </div>
      )}
    </div>
  );
}

/** The long text where there is room, the short one on a phone. */
function ChipText({ name }: { name: string }): ReactNode {
  // Both texts are rendered, so each name needs a second entry with `Short` at its end, such as
  // `imageEditor.coach.brush` and `imageEditor.coach.brushShort`.
  const { t } = useTranslation();
  return (
    <>
      <span className="ie-long">{t(name)}</span>
      <span className="ie-short">{t(`${name}Short`)}</span>
    </>
  );
}

/** The version before, from the left edge up to a handle that follows the pointer. */
function CompareView({ before, box }: { before: DecodedPicture; box: PictureSize }): ReactNode {
  const { t } = useTranslation();
  const [percent, setPercent] = useState(50);
  const follow = (event: React.PointerEvent): void => {
    // Only a pressed pointer has been captured, so mere hovering doesn't move the handle.
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
    // `toUnit` stops at the edges: in a box 400 wide that starts at 100, a pointer at 200 gives
    // 25, and one at 600 gives 100.
    setPercent(toUnit(event, event.currentTarget.getBoundingClientRect())[0] * 100);
  };
  // The hidden range input shares `percent` with the pointer, which lets the keyboard move the
  // handle. The earlier version is fitted anew, since its proportions may differ from the current
  // one's.
  return (
    <div
      className="ie-layer ie-compare"
      style={{ '--at': `${percent}%` } as CSSProperties}
      onPointerDown={(event) => {
        // Must come before `follow`, which ignores a pointer that isn't captured. Together they
        // bring the handle to the press at once.
        event.currentTarget.setPointerCapture(event.pointerId);
        follow(event);
      }}
      onPointerMove={follow}
    >
      <div className="ie-layer ie-before">
        <PictureCanvas
          picture={before}
          recipe={AS_IT_IS}
          box={fitted(before.natural, box)}
          label={t('imageEditor.before')}
        />
      </div>
      <input
        type="range"
        className="ds-hidden-text"
        aria-label={t('imageEditor.compareHandle')}
        step={2}
        value={percent}
        onChange={({ target }) => setPercent(target.valueAsNumber)}
      />
      <span className="ie-compare-handle" />
      <span className="ie-tag">{t('imageEditor.before')}</span>
      <span className="ie-tag ie-tag-after">{t('imageEditor.after')}</span>
    </div>
  );
}

/**
 * Has to choose as `Layers` and `AdjustStage` do: the natural size for an untouched picture, the
 * turned one under the crop frame, otherwise what the recipe leaves. A box of another shape would
 * put the layers' fractions in the wrong places.
 */
function shownSize({ cur, tab, tool, recipe, compare }: Studio): PictureSize {
  const { natural } = cur.picture;
  if (tab !== 'adjust' || compare) return natural;
  return tool === 'crop' ? orientedSize(natural, recipe.rotate) : outputSize(natural, recipe);
}

function fitted({ width, height }: PictureSize, space: PictureSize): PictureSize {
  // The tighter side decides: 4000 by 3000 in a room of 1000 by 600 gets 0.2 and becomes 800 by
  // 600. A picture of 100 by 50 would get 10 there, but stops at 4 and becomes 400 by 200.
  const scale = Math.min(space.width / width, space.height / height, MOST_ENLARGED);
  // A very thin picture could round to 0; at least 1 keeps the divisions by the box's sides valid.
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}

/**
 * Without a mask there is no clipping, and the effect covers the whole picture. A mask of any
 * pixel size is stretched over the box.
 */
function clippedTo(mask: string | null | undefined): CSSProperties | undefined {
  return mask ? { maskImage: `url("${mask}")`, maskSize: '100% 100%' } : undefined;
}

function useSize(element: RefObject<HTMLElement | null>): PictureSize | null {
  const [size, setSize] = useState<PictureSize | null>(null);
  // The ref object stays the same, so this runs once, on mounting. The element must therefore be
  // there from the first render on, as the room is.
  useLayoutEffect(() => {
    const room = element.current;
    if (!room) return;
    const sizes = new ResizeObserver(() => setSize({ width: room.clientWidth, height: room.clientHeight }));
    sizes.observe(room);
    return () => sizes.disconnect();
  }, [element]);
  return size;
}
