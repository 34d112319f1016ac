import { type PointerEvent, useRef } from 'react';

/** A movement shorter than this is a tap or a scroll. */
const SLOP = 18;
/** A finger that has rested so long before it is lifted does not flick. */
const REST = 100;

interface Finger {
  pointerId: number;
  startX: number;
  startY: number;
  lastX: number;
  lastTime: number;
  speed: number;
  moving: boolean;
}

interface Swipe {
  /** Whether a touch that begins there may become a swipe. */
  accepts: (target: EventTarget) => boolean;
  begin?: () => void;
  move: (distance: number) => void;
  /** The speed in pixels per millisecond; null when the browser took the touch for something else. */
  end: (distance: number, speed: number | null, width: number) => void;
}

/** Follows one finger that moves sideways over an element. What moves up or down is left alone. */
export function useSwipe(swipe: Swipe) {
  const finger = useRef<Finger | null>(null);

  const onPointerDown = (event: PointerEvent) => {
    if (!event.isPrimary || !swipe.accepts(event.target)) return;
    const { pointerId, clientX, clientY, timeStamp } = event;
    finger.current = {
      pointerId,
      startX: clientX,
      startY: clientY,
      lastX: clientX,
      lastTime: timeStamp,
      speed: 0,
      moving: false,
    };
  };

  const onPointerMove = (event: PointerEvent) => {
    const current = finger.current;
    if (current?.pointerId !== event.pointerId) return;
    const distance = event.clientX - current.startX;
    if (!current.moving) {
      const vertical = Math.abs(event.clientY - current.startY);
      if (vertical > SLOP && vertical > Math.abs(distance)) finger.current = null;
      if (Math.abs(distance) <= SLOP || !finger.current) return;
      current.moving = true;
      event.currentTarget.setPointerCapture(event.pointerId);
      swipe.begin?.();
    }
    const elapsed = Math.max(event.timeStamp - current.lastTime, 1);
    current.speed = (event.clientX - current.lastX) / elapsed;
    current.lastX = event.clientX;
    current.lastTime = event.timeStamp;
    swipe.move(distance);
  };

  const onPointerUp = (event: PointerEvent) => {
    const current = finger.current;
    if (current?.pointerId !== event.pointerId) return;
    finger.current = null;
    if (!current.moving) return;
    const speed = event.timeStamp - current.lastTime < REST ? current.speed : 0;
    const isTaken = event.type === 'pointercancel';
    const distance = event.clientX - current.startX;
    swipe.end(distance, isTaken ? null : speed, event.currentTarget.clientWidth);
  };

  return { onPointerDown, onPointerMove, onPointerUp, onPointerCancel: onPointerUp };
}
