// The tools under the picture: those that mark a spot, or those that adjust it by hand.

import {
  Brush,
  CircleDashed,
  Crop,
  Eraser,
  FlipHorizontal2,
  FlipVertical2,
  Lasso,
  type LucideIcon,
  RotateCcw,
  RotateCw,
  SlidersHorizontal,
  Type,
  Undo,
  X,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { type ButtonProps, IconButton } from '../../../../core/kit/controls/button.tsx';
import { Segments } from '../../../../core/kit/controls/segments.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { flipped, turned } from '../recipe.ts';
import { Slider } from '../slider.tsx';
import { BRUSH_MAX, BRUSH_MIN, type SpotPen } from '../spot-shape.ts';
import type { Studio } from '../use-studio.ts';

export function ToolPill({ studio }: { studio: Studio }): ReactNode {
  const { tab, scope, working } = studio;
  // Its place stays when there is nothing to mark, or the picture would change its size.
  const isIdle = tab === 'spot' && scope === 'whole';
  return (
    <fieldset className="ie-pill" data-idle={isIdle || undefined} disabled={working !== null}>
      {tab === 'spot' ? <SpotTools studio={studio} /> : <AdjustTools studio={studio} />}
    </fieldset>
  );
}

function SpotTools({ studio: { pen, shapes, choose, undoShape } }: { studio: Studio }): ReactNode {
  const { t } = useTranslation();
  const setPen = (change: Partial<SpotPen>): void => choose({ pen: { ...pen, ...change }, compare: false });
  return (
    <>
      <Segments
        name={t('imageEditor.tools')}
        options={[
          { id: 'brush', label: t('imageEditor.tool.brush'), Icon: Brush },
          { id: 'ellipse', label: t('imageEditor.tool.ellipse'), Icon: CircleDashed },
          { id: 'lasso', label: t('imageEditor.tool.lasso'), Icon: Lasso },
        ]}
        chosen={pen.tool}
        onChoose={(tool) => setPen({ tool })}
      />
      {pen.tool === 'brush' && (
        <Slider
          label={t('imageEditor.brushSize')}
          min={BRUSH_MIN}
          max={BRUSH_MAX}
          step={0.001}
          value={pen.radius}
          onChange={(radius) => setPen({ radius })}
        />
      )}
      <div className="ie-small-tools">
        <SmallTool
          name="erase"
          Icon={Eraser}
          aria-pressed={pen.erase}
          onClick={() => setPen({ erase: !pen.erase })}
        />
        <SmallTool name="undoMark" Icon={Undo} disabled={shapes.length === 0} onClick={undoShape} />
        <SmallTool
          name="clearMarks"
          Icon={X}
          disabled={shapes.length === 0}
          onClick={() => choose({ shapes: [], pen: { ...pen, erase: false } })}
        />
      </div>
    </>
  );
}

function AdjustTools({ studio: { tool, recipe, aspect, choose, setRecipe } }: { studio: Studio }): ReactNode {
  const { t } = useTranslation();
  const turn = (degrees: 90 | -90): void => {
    setRecipe(turned(recipe, degrees));
    if (aspect !== 'free') choose({ aspect: 1 / aspect });
  };
  return (
    <>
      <Segments
        name={t('imageEditor.tools')}
        options={[
          { id: 'crop', label: t('imageEditor.tool.crop'), Icon: Crop },
          { id: 'color', label: t('imageEditor.tool.color'), Icon: SlidersHorizontal },
          { id: 'text', label: t('imageEditor.tool.text'), Icon: Type },
        ]}
        chosen={tool}
        onChoose={(chosen) => choose({ tool: chosen, labelId: null, compare: false })}
      />
      <div className="ie-small-tools">
        <SmallTool name="turnLeft" Icon={RotateCcw} onClick={() => turn(-90)} />
        <SmallTool name="turnRight" Icon={RotateCw} onClick={() => turn(90)} />
        <SmallTool name="flipH" Icon={FlipVertical2} onClick={() => setRecipe(flipped(recipe, 'flipH'))} />
        <SmallTool name="flipV" Icon={FlipHorizontal2} onClick={() => setRecipe(flipped(recipe, 'flipV'))} />
      </div>
    </>
  );
}

function SmallTool({ name, Icon, ...more }: ButtonProps & { name: string; Icon: LucideIcon }): ReactNode {
  const { t } = useTranslation();
  return (
    <IconButton label={t(`imageEditor.tool.${name}`)} {...more}>
      <Icon size={16} aria-hidden="true" />
    </IconButton>
  );
}
