// Puts a notice of the phone program beside the app's own screens, where nothing of theirs can cover it.
import { createElement, type FunctionComponent } from 'react';
import { createRoot } from 'react-dom/client';

export interface PlacedNotice<Props> {
  draw(props: Props): void;
  remove(): void;
}

export function placeNotice<Props extends object>(
  id: string,
  Notice: FunctionComponent<Props>,
): PlacedNotice<Props> {
  const element = document.createElement('div');
  element.id = id;
  document.body.append(element);
  const root = createRoot(element);
  return {
    draw: (props) => root.render(createElement(Notice, props)),
    remove() {
      root.unmount();
      element.remove();
    },
  };
}
