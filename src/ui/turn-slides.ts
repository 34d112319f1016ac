import type { EmblaCarouselType } from 'embla-carousel';

/** Moves on to the next slide from time to time, while somebody sees them and nobody holds them. */
export function turnSlides(embla: EmblaCarouselType, period: number): () => void {
  const timer = setInterval(() => {
    const isHeld = embla.internalEngine().dragHandler.pointerDown();
    const isSeen = embla.rootNode().checkVisibility({ visibilityProperty: true });
    if (isSeen && !isHeld) embla.scrollNext();
  }, period);
  return () => clearInterval(timer);
}
