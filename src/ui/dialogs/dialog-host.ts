import { makeObservable, observableRef, reaction } from 'mobx';
import type { ReactNode } from 'react';
import { appRouter } from '../../app/navigator';

interface DialogOptions {
  view: ReactNode;
  /** A tap outside closes it. Default true. */
  closeOnMask?: boolean;
  /** The back key closes it. Default true; false lets the key do nothing. */
  closeOnBack?: boolean;
  align?: 'center' | 'bottom';
  /** The page below stays bright: for menus. */
  isMaskClear?: boolean;
  /** It lies there at once, but is seen only after a moment. */
  appearsLate?: boolean;
  onClosed?: () => void;
}

export interface Layer extends DialogOptions {
  id: number;
  /** The page over which it was opened; a page opened later lies above it. */
  pageId: number;
  /** Of `performance.now()`. */
  openedAt: number;
}

export type ToastKind = 'success' | 'warning' | 'notice';
export interface Toast {
  id: number;
  text: string;
  kind: ToastKind;
  align: 'bottom' | 'top' | 'center';
}

/** More would cover the page. */
const MOST_TOASTS = 3;
const TOAST_TIME = 2000;
const SIMPLE_TOAST_TIME = 2300;

/** Dialogs, loading boxes and toasts: they lie over the pages and leave the route alone. */
export class DialogHost {
  layers: readonly Layer[] = [];
  /** The latest last. */
  toasts: readonly Toast[] = [];
  simpleToast: { id: number; text: string } | null = null;
  /** Hears of each failure that the user is told: something may cover the page. */
  onWarning: (text: string) => void = () => {};
  #lastId = 0;

  constructor(private readonly topPageId: () => number) {
    makeObservable(this, {
      layers: observableRef,
      toasts: observableRef,
      simpleToast: observableRef,
    });
  }

  /** Shows a view over a mask; the answer closes it. */
  show(options: DialogOptions): () => void {
    const place = { pageId: this.topPageId(), openedAt: performance.now() };
    const layer = { ...options, id: ++this.#lastId, ...place };
    this.layers = [...this.layers, layer];
    return () => this.#close(layer);
  }

  /** Closes the top dialog or loading box, if there is one. */
  dismiss(): void {
    const top = this.layers.at(-1);
    if (top) this.#close(top);
  }

  tapMask(layer: Layer): void {
    if (layer.closeOnMask ?? true) this.#close(layer);
  }

  /** The back key meets dialogs of the top page first. False: there was none. */
  back(): boolean {
    const top = this.layers.findLast((layer) => layer.pageId === this.topPageId());
    if (!top) return false;
    if (top.closeOnBack ?? true) this.#close(top);
    return true;
  }

  get toast(): Toast | null {
    return this.toasts.at(-1) ?? null;
  }

  /** The app's usual toast, in its glass body with an icon. One that tells of a failure has its time. */
  showToast(text: string, kind: ToastKind = 'success', align: Toast['align'] = 'bottom'): void {
    const toast = { id: ++this.#lastId, text, kind, align };
    const kept = this.toasts.filter((other) => other.kind === 'warning' && other.text !== text);
    this.toasts = [...kept, toast].slice(-MOST_TOASTS);
    if (kind === 'warning') this.onWarning(text);
    setTimeout(() => {
      this.toasts = this.toasts.filter((other) => other !== toast);
    }, TOAST_TIME);
  }

  /** A plain white text on black in the middle. */
  showSimpleToast(text: string): void {
    const toast = { id: ++this.#lastId, text };
    this.simpleToast = toast;
    setTimeout(() => {
      if (this.simpleToast === toast) this.simpleToast = null;
    }, SIMPLE_TOAST_TIME);
  }

  /** What lies over a page ends with it: whoever waits for an answer gets none. */
  keepOnly(pageIds: readonly number[]): void {
    for (const layer of this.layers) if (!pageIds.includes(layer.pageId)) this.#close(layer);
  }

  #close(layer: Layer): void {
    if (!this.layers.includes(layer)) return;
    this.layers = this.layers.filter((other) => other !== layer);
    layer.onClosed?.();
  }
}

export const dialogHost = new DialogHost(() => appRouter.top?.id ?? 0);
reaction(
  () => appRouter.entries,
  (entries) => dialogHost.keepOnly(entries.map(({ id }) => id)),
);
