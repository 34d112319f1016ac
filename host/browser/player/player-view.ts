import type { PanelText } from '../../player/menus';
import type { FilmState } from '../../player/playback';
import { element } from '../element';
import { ButtonRow } from './button-row';
import { clockText } from './clock-text';
import { FilmVideo } from './film-video';
import { type IconName, icon } from './icons';
import { MenuPanel } from './menu-panel';
import { playerStyle } from './player-style';
import { SeekBar } from './seek-bar';
import { Skipper } from './skipper';
import { SubtitleLines } from './subtitle-lines';
import { Trouble, type WhatNext } from './trouble';

interface PlayerEvents {
  leave(): void;
  /** The browser cannot go on. `isCut`: it was reading the film when it broke off. */
  failed(isCut: boolean, position: number): void;
  retry(): void;
  ended(): void;
  /** Times are in milliseconds. `isPause`: the film stands now, or is about to be left. */
  moved(position: number, duration: number, isPause: boolean): void;
  changed(state: FilmState, position: number, duration: number): void;
  /** The length of the film is known, in milliseconds. */
  began(duration: number): void;
  /** The menu of a button, and what follows after a choice; null closes the menu. */
  menu(name: string, position: number, duration: number): Promise<PanelText | null>;
  choose(index: number): Promise<PanelText | null>;
  back(): Promise<PanelText | null>;
}

/** Without a touch the controls fade after this many milliseconds. */
const PATIENCE = 3200;
const STEP = 10;

/** The player as it looks: a dark page with the film and large, simple controls. */
export class PlayerView {
  readonly element = element('div', {});
  readonly #film = new FilmVideo();
  readonly #video = this.#film.element;
  readonly buttons = new ButtonRow((name) => this.#openMenu(name));
  readonly subtitles = new SubtitleLines(this.#video);
  readonly skips = new Skipper(this.#video, (name) => this.say(`已跳过${name}`));
  readonly menu: MenuPanel;
  readonly #glow = element('canvas', {});
  readonly #frame: HTMLElement;
  readonly #hint = element('div', {});
  readonly #message = element('p', {});
  readonly #trouble = new Trouble(() => this.events.retry());
  readonly #main: HTMLButtonElement;
  readonly #bar: SeekBar;
  /** Null until the film has begun. */
  #state: FilmState | null = null;
  /** When it broke off. */
  #wasPaused = false;
  #fading: ReturnType<typeof setTimeout> | undefined;
  #saying: ReturnType<typeof setTimeout> | undefined;

  constructor(
    title: string,
    subtitle: string,
    private readonly events: PlayerEvents,
  ) {
    this.#main = button('播放', icon('play'), () => this.#toggle());
    this.#main.classList.add('main');
    this.#bar = new SeekBar({
      preview: (time) => this.#showHint(time),
      seek: (time) => this.#seek(time),
    });
    this.#hint.className = 'hint';
    this.#message.className = 'message';
    this.#message.setAttribute('role', 'status');
    this.#glow.className = 'glow';
    this.#glow.width = 16;
    this.#glow.height = 9;
    this.#frame = element('div', {}, this.#glow, this.#video, this.#controls(title, subtitle));
    this.#frame.className = 'frame waiting';
    this.menu = new MenuPanel(events);
    const { subtitles, skips, menu } = this;
    const words = [this.#hint, this.#message, this.#trouble.element];
    this.#frame.append(subtitles.element, ...words, skips.button, menu.element);
    this.element.setAttribute('data-player', '');
    this.element.setAttribute('role', 'dialog');
    this.element.setAttribute('aria-label', title);
    const style = element('style', {}, playerStyle);
    this.element.attachShadow({ mode: 'open' }).append(style, this.#frame);
    this.#listen();
  }

  /** What has begun goes on where it stands. */
  load(address: string, position: number): void {
    const playing = this.#state
      ? this.#film.change(address, this.#wasPaused)
      : this.#film.load(address, position, this.events.began);
    // Browsers may insist on a touch of their own; then the button waits for it.
    playing.catch(() => this.#refresh());
  }

  /** Goes on in another quality, where the film stands. */
  change(address: string): void {
    this.#film.change(address).catch(() => this.#refresh());
  }

  setSpeed(speed: number): void {
    this.#film.setSpeed(speed);
  }

  say(text: string): void {
    this.#message.textContent = text;
    clearTimeout(this.#saying);
    this.#saying = setTimeout(() => this.#message.replaceChildren(), PATIENCE);
    this.#wake();
  }

  /** The film stands, and only the way back is left beside what is said about it. */
  stop(text: string, next: WhatNext): void {
    this.#message.replaceChildren();
    this.#trouble.show(text, next);
    this.#frame.classList.remove('waiting');
    this.#frame.classList.add('stopped');
    this.#wake();
  }

  /** Keys go to the player: the button below it, which started the film, would start it again. */
  focus(): void {
    this.#main.focus();
  }

  /** Tells where the film stands: nobody may come back to this page. */
  keepPosition(): void {
    this.#report(true);
  }

  remove(): void {
    this.keepPosition();
    if (this.#state) this.#change('left');
    clearTimeout(this.#fading);
    clearTimeout(this.#saying);
    this.#film.end();
    this.element.remove();
  }

  #controls(title: string, subtitle: string): HTMLElement {
    const names = element('div', {}, element('h1', {}, title));
    if (subtitle) names.append(element('p', {}, subtitle));
    const back = button('返回', icon('back'), () => this.events.leave());
    const middle = element(
      'div',
      {},
      button('快退10秒', icon('rewind', '10'), () => this.#step(-STEP)),
      this.#main,
      button('快进10秒', icon('forward', '10'), () => this.#step(STEP)),
    );
    middle.className = 'middle';
    const controls = element(
      'div',
      {},
      element('header', {}, back, names),
      middle,
      element('footer', {}, this.#bar.element, this.buttons.element),
    );
    controls.className = 'controls';
    return controls;
  }

  #listen(): void {
    const video = this.#video;
    video.playsInline = true;
    for (const name of [
      'play',
      'pause',
      'ended',
      'durationchange',
      'progress',
      'seeked',
    ] as const) {
      video.addEventListener(name, () => this.#refresh());
    }
    video.addEventListener('timeupdate', () => {
      this.#refresh();
      this.#report(false);
    });
    video.addEventListener('pause', () => {
      this.#report(true);
      if (this.#state) this.#change('paused');
    });
    video.addEventListener('playing', () => {
      if (!this.#state) this.#change('begun');
      else if (this.#state === 'paused') this.#change('resumed');
    });
    video.addEventListener('ended', () => this.events.ended());
    video.addEventListener('seeked', () => this.#report(true));
    video.addEventListener('waiting', () => this.#frame.classList.add('waiting'));
    for (const name of ['playing', 'canplay'] as const) {
      video.addEventListener(name, () => this.#frame.classList.remove('waiting', 'stopped'));
    }
    video.addEventListener('error', () => {
      if (!video.getAttribute('src')) return;
      // The browser pauses it in a moment.
      this.#wasPaused = this.#state === 'paused';
      this.events.failed(video.error?.code === MediaError.MEDIA_ERR_NETWORK, this.#film.position);
    });
    // A tap on the film shows the controls, or hides them.
    this.#frame.addEventListener('click', (event) => {
      const onControl = (event.target as Element).closest('button, .line');
      if (onControl || this.#frame.classList.contains('idle')) this.#wake();
      else this.#fade();
    });
  }

  #refresh(): void {
    const { currentTime, duration, buffered, paused, ended } = this.#video;
    const loaded = buffered.length ? buffered.end(buffered.length - 1) : 0;
    this.#bar.show(currentTime, Number.isFinite(duration) ? duration : 0, loaded);
    const [name, label]: [IconName, string] = ended
      ? ['again', '重新播放']
      : paused
        ? ['play', '播放']
        : ['pause', '暂停'];
    if (this.#main.getAttribute('aria-label') !== label) {
      this.#main.setAttribute('aria-label', label);
      this.#main.innerHTML = icon(name);
      this.#wake();
    }
    this.#glow.getContext('2d')?.drawImage(this.#video, 0, 0, 16, 9);
  }

  /** Before the film has begun there is nothing to tell, and an older position must stay. */
  #report(isPause: boolean): void {
    const { position, duration } = this.#film;
    if (!this.#state || duration === 0 || position === 0) return;
    this.events.moved(position, duration, isPause);
  }

  #change(state: FilmState): void {
    this.#state = state === 'left' ? null : state;
    this.events.changed(state, this.#film.position, this.#film.duration);
  }

  #openMenu(name: string): void {
    const { position, duration } = this.#film;
    void this.menu.follow(this.events.menu(name, position, duration));
  }

  #toggle(): void {
    if (this.#video.paused) this.#video.play().catch(() => this.#refresh());
    else this.#video.pause();
  }

  #step(seconds: number): void {
    const { currentTime, duration } = this.#video;
    const time = Math.max(0, Math.min(duration || 0, currentTime + seconds));
    this.#showHint(time);
    this.#seek(time);
  }

  #seek(time: number): void {
    this.#film.moveTo(time);
    this.#wake();
  }

  #showHint(time: number): void {
    this.#hint.textContent = clockText(time);
    this.#hint.classList.add('on');
    this.#wake();
  }

  /** Shows the controls for a while; they stay as long as the film stands. */
  #wake(): void {
    this.#frame.classList.remove('idle');
    clearTimeout(this.#fading);
    this.#fading = setTimeout(() => {
      this.#hint.classList.remove('on');
      this.#fade();
    }, PATIENCE);
  }

  #fade(): void {
    const stands = this.#video.paused || this.#frame.classList.contains('stopped');
    if (!stands) this.#frame.classList.add('idle');
  }
}

function button(label: string, drawing: string, onClick: () => void): HTMLButtonElement {
  const made = element('button', {});
  made.type = 'button';
  made.setAttribute('aria-label', label);
  made.innerHTML = drawing;
  made.addEventListener('click', onClick);
  return made;
}
