import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';
import { useIsOnTop } from '../place';
import type { OutsidePage } from './outside-page';

/** Pages and dialogs move for this long; the host's view, which cannot follow, waits for them. */
const MOVEMENT = 300;

interface WebViewAreaProps {
  page: OutsidePage;
  className?: string;
  hidden?: boolean;
}

/** Keeps a free place for an outside page, which the host lays over the app right there. */
export const WebViewArea = observer(({ page, className, hidden = false }: WebViewAreaProps) => {
  const area = useRef<HTMLDivElement>(null);
  const visible = useIsOnTop() && !hidden;
  useEffect(() => {
    if (!visible) return;
    const place = () => page.show(area.current!.getBoundingClientRect().toJSON());
    const sizes = new ResizeObserver(place);
    const timer = setTimeout(() => sizes.observe(area.current!), MOVEMENT);
    window.addEventListener('resize', place);
    return () => {
      clearTimeout(timer);
      sizes.disconnect();
      window.removeEventListener('resize', place);
      page.hide();
    };
  }, [page, visible]);
  return <div ref={area} className={className} />;
});
