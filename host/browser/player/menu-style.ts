/** The buttons below a film, the menus that they open, and the words on its picture. */
export const menuStyle = `
nav { display: flex; justify-content: space-between; max-width: 520px; margin: 0 auto; }
nav:empty { display: none; }
nav button { flex: 1; display: flex; flex-direction: column; align-items: center; gap: 3px; width: auto;
  height: 52px; padding-top: 4px; border-radius: 12px; }
nav button svg { width: 24px; height: 24px; }
nav button span { font-size: 11px; line-height: 1.2; color: #fffd; white-space: nowrap; }
.skip { position: absolute; right: 16px; bottom: 168px; width: auto; height: 42px; padding: 0 20px;
  border: 1px solid #fff5; border-radius: 21px; background: #000a; font-weight: 600; }
.skip[hidden] { display: none; }
.subtitle { position: absolute; left: 0; right: 0; padding: 0 20px; text-align: center;
  pointer-events: none; transition: bottom .2s; font-size: clamp(16px, 2.4vw + 8px, 30px);
  line-height: 1.35; bottom: max(20px, calc((100vh - 100vw * var(--ratio, .5625)) / 2 + 8px)); }
.frame:not(.idle) .subtitle { bottom: max(150px, calc((100vh - 100vw * var(--ratio, .5625)) / 2 + 8px)); }
.subtitle p { margin: 0; white-space: pre-line; text-wrap: balance; font-weight: 500;
  text-shadow: 0 0 3px #000, 0 0 3px #000, 0 1px 2px #000, 0 0 8px #000a; }
.menu { position: absolute; inset: 0; z-index: 2; overflow: clip; display: flex; align-items: flex-end;
  visibility: hidden; background: #0000; transition: background .22s, visibility 0s .22s; }
.menu.open, .menu.busy { visibility: visible; background: #0006; transition: background .22s; }
.menu section { box-sizing: border-box; display: flex; flex-direction: column; width: 100%; max-height: 62%;
  padding: 0 0 max(12px, env(safe-area-inset-bottom)); border-radius: 20px 20px 0 0; background: #1d1d21f2;
  backdrop-filter: blur(24px); transform: translateY(100%); transition: transform .22s ease-out; }
.menu.open section { transform: none; }
.menu header { flex: none; position: relative; justify-content: center; min-height: 54px; padding: 0; }
.menu header button { position: absolute; left: 6px; }
.menu header button svg { width: 22px; height: 22px; }
.menu h2 { margin: 0; max-width: calc(100% - 120px); overflow: hidden; text-overflow: ellipsis;
  white-space: nowrap; font-size: 16px; font-weight: 600; }
.menu p { flex: none; margin: 0; padding: 0 24px 14px; color: #fffa; font-size: 13px; text-align: center; }
.menu ul { flex: 1; min-height: 0; margin: 0; padding: 0 10px; overflow-y: auto; list-style: none;
  touch-action: pan-y; overscroll-behavior: contain; }
.menu li button { display: flex; align-items: center; justify-content: space-between; gap: 12px; width: 100%;
  height: auto; min-height: 50px; padding: 8px 14px; border-radius: 12px; text-align: left; }
.menu li button:active { transform: none; }
.menu li span { min-width: 0; overflow-wrap: anywhere; }
.menu li small { display: block; margin-top: 2px; color: #fff9; font-size: 12px; }
.menu li svg { flex: none; width: 20px; height: 20px; color: #fff6; }
.menu .chosen, .menu .chosen svg { color: #ff7a3d; }
.menu .chosen { font-weight: 600; }
.menu .chosen small { font-weight: 400; }
.menu.busy::after { content: ""; position: absolute; left: calc(50% - 17px); bottom: 120px; width: 34px;
  height: 34px; box-sizing: border-box; border: 3px solid #fff4; border-top-color: #ff6421;
  border-radius: 50%; animation: turn .8s linear infinite; }
.menu.busy ul { opacity: .35; pointer-events: none; }
@media (orientation: landscape) {
  .menu { align-items: stretch; justify-content: flex-end; }
  .menu section { width: 360px; max-height: none; border-radius: 20px 0 0 20px; transform: translateX(100%); }
}
@media (prefers-reduced-motion: reduce) { .menu, .menu section { transition: none; } }
`;
