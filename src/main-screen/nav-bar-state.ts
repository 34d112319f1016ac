import { makeAutoObservable } from 'mobx';
import type { Scope } from '../base/scope';

const HIDE_AFTER = 5000;
const CALM = 1000;
const DRAG_DISTANCE = 18;

interface Point {
  pointerId: number;
  clientX: number;
  clientY: number;
}

/** The tab bar steps aside when nobody touches the page. */
export class NavBarState {
  visible = true;
  /** While a finger moves over the glass its effects keep still. */
  dragging = false;
  #lastShown: number | null = null;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #pressed: Point | null = null;

  constructor(
    private readonly isPageOnTop: () => boolean,
    scope: Scope,
  ) {
    makeAutoObservable(this);
    scope.add(() => clearTimeout(this.#timer));
    this.#scheduleHide();
  }

  show(): void {
    this.#lastShown = performance.now();
    this.visible = true;
    this.#scheduleHide();
  }

  /** The app came back to the foreground. */
  resume(): void {
    if (!this.visible) this.show();
  }

  /** Any touch on the page. Many arrive in a second; one is enough. */
  onUserInteraction(): void {
    if (this.#lastShown === null || performance.now() - this.#lastShown >= CALM) this.show();
  }

  press({ pointerId, clientX, clientY }: Point): void {
    this.#pressed = { pointerId, clientX, clientY };
    this.onUserInteraction();
  }

  move({ pointerId, clientX, clientY }: Point): void {
    const from = this.#pressed;
    if (!this.dragging && from?.pointerId === pointerId) {
      this.dragging = Math.hypot(clientX - from.clientX, clientY - from.clientY) > DRAG_DISTANCE;
    }
    this.onUserInteraction();
  }

  release(): void {
    this.#pressed = null;
    this.dragging = false;
  }

  #scheduleHide(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => {
      if (this.isPageOnTop()) this.visible = false;
      else this.#scheduleHide();
    }, HIDE_AFTER);
  }
}
