import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';
import { useIsOnTop } from '../place';
import type { OutsidePage } from './outside-page';

interface WebViewAreaProps {
  page: OutsidePage;
  className?: string;
  hidden?: boolean;
}

/** Keeps a free place for an outside page, which the host lays over the app right there. */
export const WebViewArea = observer(({ page, className, hidden = false }: WebViewAreaProps) => {
  const area = useRef<HTMLDivElement>(null);
  const visible = useIsOnTop() && !hidden;
  useEffect(() => (visible ? keepInPlace(page, area.current!) : undefined), [page, visible]);
  return <div ref={area} className={className} />;
});

/** The host's view cannot follow a page or dialog that slides in, so it waits for the end of that. */
function keepInPlace(page: OutsidePage, area: HTMLElement): () => void {
  let isOver = false;
  const place = () => page.show(area.getBoundingClientRect().toJSON());
  const sizes = new ResizeObserver(place);
  void untilStill(area).then(() => {
    if (isOver) return;
    sizes.observe(area);
    window.addEventListener('resize', place);
  });
  return () => {
    isOver = true;
    sizes.disconnect();
    window.removeEventListener('resize', place);
    page.hide();
  };
}

/** Waits for the end of what moves the area. Movements of hidden pages may never end. */
function untilStill(area: HTMLElement): Promise<unknown> {
  const moving = document
    .getAnimations()
    .filter(({ effect }) => effect instanceof KeyframeEffect && effect.target?.contains(area));
  return Promise.allSettled(moving.map((animation) => animation.finished));
}
