// The tools for a picture or another object in the text: how the text flows around it, and where it stands.
import { Captions, Crop, Signature, Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import type { ElementSelectionDTO } from '#shared/frame/element-selection.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { DOC_OBJECT_ALIGNS, DOC_OBJECT_FLOWS } from '#shared/page/format/document-values.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { editorFrame } from '../../editor/frame/frame-target.ts';
import { BarButton } from '../bar/bar-button.tsx';
import { strokes } from '../bar/save-glyphs.tsx';
import { AlignGlyph } from '../selection/glyphs.tsx';
import type { DocTool } from './bar-kind.ts';

/**
 * Each flow has the key of its label and the path of the text lines in its glyph; the object
 * itself is drawn by FlowGlyph.
 */
const FLOW: Record<string, [text: string, lines: string]> = {
  inline: ['docbar.flowInline', 'M3 5h18M3 19h18M14 9.5h7M14 14.5h7'],
  'wrap-left': ['docbar.flowLeft', 'M14 5h7M14 9.5h7M14 14.5h7M3 19h18'],
  'wrap-right': ['docbar.flowRight', 'M3 5h7M3 9.5h7M3 14.5h7M3 19h18'],
  break: ['docbar.flowBreak', 'M3 3.5h18M3 20.5h18'],
};

export interface ObjectToolProps {
  tool: DocTool;
  selected: ElementSelectionDTO;
  act(command: CommandName, value?: string): void;
}

/**
 * Commands that must find the element get its CSS selector, while flow, alignment and caption send
 * no selector.
 */
export function ObjectTool({ tool, selected, act }: ObjectToolProps): ReactNode {
  const { t } = useTranslation();
  const one = (icon: ReactNode, key: string, run: () => void) => (
    <BarButton icon={icon} label={t(key)} data-testid={`docbar-${tool}`} onClick={run} />
  );
  switch (tool) {
    case 'sign':
      return (
        <BarButton
          className="dfb-sign"
          icon={<Signature size={16} />}
          word={t('docbar.sign')}
          label={t('docbar.sign')}
          data-testid="docbar-sign"
          onClick={() => act('openSignature', selected.cssSelector)}
        />
      );
    case 'wrap':
      // The filter drops flows that have no entry in FLOW, which is what makes the non-null
      // lookups here and in FlowGlyph hold. An object with an empty or missing flow shows break as
      // pressed.
      return DOC_OBJECT_FLOWS.filter((flow) => Object.hasOwn(FLOW, flow)).map((flow) => (
        <BarButton
          key={flow}
          icon={<FlowGlyph flow={flow} />}
          label={t(FLOW[flow]![0])}
          aria-pressed={(selected.docObject?.flow || 'break') === flow}
          data-testid={`docbar-flow-${flow}`}
          onClick={() => act('docObjectFlow', flow)}
        />
      ));
    // Without a reported alignment no button is pressed; unlike the flow, there is no fallback.
    case 'objAlign':
      return DOC_OBJECT_ALIGNS.map((align) => (
        <BarButton
          key={align}
          icon={<AlignGlyph align={align} />}
          label={t(`docbar.object.${align}`)}
          aria-pressed={selected.docAlign === align}
          data-testid={`docbar-align-${align}`}
          onClick={() => act('docObjectAlign', align)}
        />
      ));
    case 'crop':
      return one(<Crop size={16} />, 'menus.cropPicture', () => {
        // The command goes first and the focus moves to the editor frame one animation frame
        // later, so that keys reach the cropper and not the button just clicked. A failure to
        // focus is swallowed, as cropping can go on without it.
        act('cropImage', selected.cssSelector);
        requestAnimationFrame(() => {
          try {
            editorFrame()?.focus();
          } catch {
            // The cropper works with the pointer alone.
          }
        });
      });
    case 'caption':
      return one(<Captions size={16} />, 'menus.caption', () => act('insertCaption'));
    case 'delete':
      return one(<Trash2 size={16} />, 'selbar.delete', () => act('deleteSingleElement', selected.cssSelector));
    // Reached by names that belong to other components; nothing is drawn for them.
    default:
      return null;
  }
}

/** The text's lines, and the object among them. */
function FlowGlyph({ flow }: { flow: string }): ReactNode {
  // The object stands where the lines leave room. For wrap-right it spans 14 to 21 beside lines
  // that end at 10; for wrap-left it spans 3 to 10 beside lines that start at 14. A break ignores
  // this x and spans 6 to 18, centred under full lines from 3 to 21. Inline is 6 high from 9, so
  // it ends at 15, between the lines at 5 and 19.
  const x = flow === 'wrap-right' ? 14 : 3;
  return (
    <svg {...strokes(17, 1.8)}>
      <path d={FLOW[flow]![1]} />
      <rect
        x={flow === 'break' ? 6 : x}
        y={flow === 'inline' ? 9 : 5}
        width={flow === 'break' ? 12 : 7}
        height={flow === 'break' ? 14 : flow === 'inline' ? 6 : 10}
        rx={1.5}
        fill="currentColor"
        stroke="none"
        opacity={0.55}
      />
    </svg>
  );
}
