/** Draws a new line with the pointer. Its ends hold on to the shapes that they come near. */
import { visualDistance } from '#shared/draw/canvas-geometry.ts';
import { type Connector, type ConnectorEnd, type ConnKind, lineOfKind } from '#shared/draw/connector.ts';
import type { CanvasPoint } from '#shared/page/format/drawing-values.ts';
import { aspectOf, pointIn, shapesOf } from './canvas-places.ts';
import { paintConnector } from './connector-box.ts';
import { type Connection, clearSites, connectionAt, shapeAt, showReach } from './sites.ts';

export interface DrawnConnector {
  box: HTMLElement;
  /** A point of the window. With Shift the line runs level or upright. */
  move(x: number, y: number, shift: boolean): void;
  /** Answers whether the line stays: one as short as a click goes. */
  end(): boolean;
}

export function startConnector(
  canvas: HTMLElement,
  x: number,
  y: number,
  idOf: (el: Element) => string,
  before: Node | null,
  kind: ConnKind = 'arrow',
): DrawnConnector {
  const shapes = shapesOf(canvas);
  const pressed = pointIn(canvas, x, y);
  const start = connectionAt(canvas, pressed, shapes);
  const connector: Connector = {
    ...lineOfKind(kind),
    startCap: 'none',
    from: start ? boundTo(start, idOf) : { at: pressed },
    to: { at: pressed },
  };
  const box = canvas.ownerDocument.createElement('div');
  canvas.insertBefore(box, before);
  paintConnector(box, connector, canvas);
  return {
    box,
    move(toX, toY, shift) {
      connector.to = followPointer(canvas, pointIn(canvas, toX, toY), {
        shapes,
        idOf,
        other: connector.from.at,
        except: start?.shape ?? null,
        shift,
      });
      paintConnector(box, connector, canvas);
    },
    end() {
      clearSites(canvas);
      const isLine = visualDistance(connector.from.at, connector.to.at, aspectOf(canvas)) >= LEAST_LENGTH;
      if (!isLine) box.remove();
      return isLine;
    },
  };
}

export interface FollowOptions {
  shapes: readonly HTMLElement[];
  idOf: (el: Element) => string;
  /** Where the other end is, and the shape to which it holds on. */
  other: CanvasPoint;
  except: Element | null;
  shift: boolean;
}

/** Where an end goes that the pointer carries, with the sites around it shown. */
export function followPointer(canvas: HTMLElement, point: CanvasPoint, options: FollowOptions): ConnectorEnd {
  const { shapes, idOf, other, except, shift } = options;
  const near = connectionAt(canvas, point, shapes, except);
  showReach(canvas, near, near ? null : shapeAt(canvas, point, shapes, except));
  if (near) return boundTo(near, idOf);
  if (!shift) return { at: point };
  const isLevel = Math.abs(point.x - other.x) * aspectOf(canvas) > Math.abs(point.y - other.y) + 1e-6;
  return { at: isLevel ? { x: point.x, y: other.y } : { x: other.x, y: point.y } };
}

/** In hundredths of the canvas's height. */
const LEAST_LENGTH = 2;

function boundTo({ shape, site, at }: Connection, idOf: (el: Element) => string): ConnectorEnd {
  return { at, site, el: idOf(shape) };
}
