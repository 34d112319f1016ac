import { above } from '../element';
import { menuStyle } from './menu-style';

/** The player's look; its shadow keeps it apart from that of the app. */
export const playerStyle = `
:host { position: fixed; inset: 0; z-index: ${above}; background: #000; color: #fff;
  font: 15px/1.4 "Work Sans Variable", "Noto Sans SC", "Noto Sans CJK SC", "PingFang SC", sans-serif;
  user-select: none; -webkit-user-select: none; touch-action: none; overflow: clip;
  -webkit-tap-highlight-color: transparent; animation: appear .25s ease-out; }
@media (prefers-reduced-motion: reduce) { :host { animation: none; } }
@keyframes appear { from { opacity: 0; transform: scale(.97); } }
video, .glow { position: absolute; inset: 0; width: 100%; height: 100%; }
video { object-fit: contain; }
.glow { filter: blur(56px) saturate(1.5); opacity: .55; transform: scale(1.25); }
.controls { position: absolute; inset: 0; display: flex; flex-direction: column;
  justify-content: space-between; transition: opacity .3s;
  background: linear-gradient(#000a, #0000 24%, #0000 68%, #000c); }
.idle .controls { opacity: 0; pointer-events: none; }
header { display: flex; align-items: center; gap: 4px;
  padding: max(8px, env(safe-area-inset-top)) 16px 8px 6px; }
header div { min-width: 0; }
header h1 { margin: 0; font-size: 17px; font-weight: 600; overflow: hidden; white-space: nowrap;
  text-overflow: ellipsis; }
header p { margin: 0; font-size: 13px; color: #fffb; }
button { display: grid; place-items: center; flex: none; width: 48px; height: 48px; padding: 0;
  border: 0; border-radius: 50%; background: none; color: inherit; font: inherit; cursor: pointer;
  transition: transform .15s, background .15s; }
button:active { transform: scale(.9); background: #fff2; }
button:focus-visible, .line:focus-visible { outline: 2px solid #ff6421; outline-offset: 2px; }
button svg { width: 28px; height: 28px; }
.middle { position: absolute; top: 50%; left: 50%; translate: -50% -50%; display: flex;
  align-items: center; gap: 36px; }
.middle button { width: 60px; height: 60px; background: #0008; backdrop-filter: blur(12px); }
.middle button:active { background: #000b; }
.middle button svg { width: 34px; height: 34px; }
.middle .main { width: 76px; height: 76px; }
.middle .main svg { width: 38px; height: 38px; }
footer { padding: 0 16px max(20px, env(safe-area-inset-bottom)); }
.times { display: flex; align-items: center; gap: 12px; font-size: 13px;
  font-variant-numeric: tabular-nums; }
.times span { min-width: 34px; text-align: center; }
.line { position: relative; flex: 1; height: 48px; cursor: pointer; outline-offset: -8px; }
.line::before, .line::after, .line i { content: ""; position: absolute; left: 0; top: 22px;
  width: 100%; height: 4px; border-radius: 2px; transform-origin: left; }
.line::before { background: #fff3; }
.line i { background: #fff5; width: calc(100% * var(--loaded, 0)); }
.line::after { background: linear-gradient(90deg, #ff9a3d, #ff6421); width: calc(100% * var(--played, 0)); }
.line b { position: absolute; z-index: 1; top: 16px; left: calc(100% * var(--played, 0) - 8px); width: 16px;
  height: 16px; border-radius: 50%; background: #fff; box-shadow: 0 1px 6px #0008; transition: scale .15s; }
.line:active b { scale: 1.4; }
.hint { position: absolute; left: 50%; bottom: 168px; translate: -50%; padding: 6px 16px;
  border-radius: 20px; background: #000a; font-size: 20px; font-weight: 600;
  font-variant-numeric: tabular-nums; opacity: 0; transition: opacity .2s; pointer-events: none; }
.hint.on { opacity: 1; }
.message { position: absolute; left: 50%; top: calc(50% - 96px); translate: -50%; width: max-content;
  max-width: calc(100% - 48px); box-sizing: border-box; margin: 0; padding: 8px 18px; border-radius: 20px;
  background: #000a; text-align: center; text-wrap: balance; pointer-events: none; }
.message:empty { display: none; }
.waiting .main svg { visibility: hidden; }
.waiting .main::after { content: ""; position: absolute; width: 34px; height: 34px;
  border: 3px solid #fff4; border-top-color: #ff6421; border-radius: 50%; animation: turn .8s linear infinite; }
.trouble { position: absolute; inset: 0; display: none; flex-direction: column; align-items: center;
  justify-content: center; gap: 20px; padding: 0 32px; background: #000a; text-align: center; }
.stopped .trouble { display: flex; }
.stopped header { z-index: 1; }
.stopped :is(.middle, footer, .skip, .hint, .subtitle) { visibility: hidden; }
.trouble p { margin: 0; font-size: 16px; text-wrap: balance; }
.trouble::before { content: ""; width: 34px; height: 34px; border: 3px solid #fff4; border-top-color: #ff6421;
  border-radius: 50%; animation: turn .8s linear infinite; }
.trouble:not([data-next=waits])::before, .trouble:not([data-next=offers]) button { display: none; }
.trouble button { width: auto; height: 44px; padding: 0 32px; border-radius: 22px; font-weight: 600;
  background: linear-gradient(90deg, #ff9a3d, #ff6421); }
@keyframes turn { to { rotate: 1turn; } }
${menuStyle}`;
