// Lets a panel be dragged off what it covers, by its first line. It stays where it was left as long as it is open.
import {
  type CSSProperties,
  type MouseEvent,
  type PointerEvent,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';

export interface Draggable {
  /** For the line that it is held by. */
  handleProps: {
    onPointerDown(event: PointerEvent): void;
    onMouseDown(event: MouseEvent): void;
    style: CSSProperties;
  };
  /** For the panel itself. */
  modalStyle: CSSProperties;
}

const CONTROLS = 'button, input, textarea, select, a, [role="button"], [contenteditable]';
const HANDLE: CSSProperties = { cursor: 'grab', userSelect: 'none' };

export function useDraggable(): Draggable {
  const [offset, setOffset] = useState({ x: 0, y: 0 });
  const latest = useRef(offset);
  latest.current = offset;
  /** Where the pointer would be if the panel stood in its first place. */
  const held = useRef<{ x: number; y: number } | null>(null);
  useEffect(() => {
    const move = ({ clientX, clientY }: globalThis.MouseEvent) => {
      if (held.current) setOffset({ x: clientX - held.current.x, y: clientY - held.current.y });
    };
    const end = () => {
      held.current = null;
    };
    window.addEventListener('mousemove', move);
    window.addEventListener('mouseup', end);
    return () => {
      window.removeEventListener('mousemove', move);
      window.removeEventListener('mouseup', end);
    };
  }, []);
  const handleProps = useMemo(
    () => ({
      // Over the page's frame, the window would hear no more of the pointer.
      onPointerDown(event: PointerEvent) {
        if (begins(event)) event.currentTarget.setPointerCapture(event.pointerId);
      },
      onMouseDown(event: MouseEvent) {
        if (!begins(event)) return;
        // The keyboard stays where the person writes.
        event.preventDefault();
        const { x, y } = latest.current;
        held.current = { x: event.clientX - x, y: event.clientY - y };
      },
      style: HANDLE,
    }),
    [],
  );
  return { handleProps, modalStyle: { transform: `translate3d(${offset.x}px, ${offset.y}px, 0)` } };
}

function begins({ button, target }: MouseEvent): boolean {
  return button === 0 && !(target as Element).closest(CONTROLS);
}
