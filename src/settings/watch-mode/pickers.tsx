import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { showSheet } from '../../ui/dialogs/show-sheet';
import { Wheel } from '../../ui/forms/wheel';
import styles from './pickers.module.css';
import { limitText, type TimeWindow, timeText } from './watch-times';
import { LimitChoice, WindowChoice } from './wheel-choices';

/** The sheets have no buttons: what their wheels show counts when they are left. */
export async function pickLimit(limit: number): Promise<number> {
  const choice = new LimitChoice(limit);
  await showSheet(() => <LimitWheel choice={choice} />);
  return choice.limit;
}

export async function pickWindow(window: TimeWindow): Promise<TimeWindow> {
  const choice = new WindowChoice(window);
  await showSheet(() => <WindowWheels choice={choice} />);
  return choice.window;
}

const LimitWheel = observer(({ choice }: { choice: LimitChoice }) => (
  <Sheet title="选择时长">
    <Wheel
      label="选择时长"
      options={choice.options.map(limitText)}
      index={choice.index}
      onTurned={choice.turn}
    />
  </Sheet>
));

const WindowWheels = observer(({ choice }: { choice: WindowChoice }) => {
  const options = choice.options.map(timeText);
  const shared = { options, onSettled: choice.settle };
  return (
    <Sheet title="选择时间段">
      <Column name="开始时间">
        <Wheel label="开始时间" index={choice.start} onTurned={choice.turnStart} {...shared} />
      </Column>
      <Column name="结束时间">
        <Wheel label="结束时间" index={choice.end} onTurned={choice.turnEnd} {...shared} />
      </Column>
    </Sheet>
  );
});

const Sheet = ({ title, children }: { title: string; children: ReactNode }) => (
  <div className={styles.sheet}>
    <h2>{title}</h2>
    <div className={styles.wheels}>{children}</div>
  </div>
);

const Column = ({ name, children }: { name: string; children: ReactNode }) => (
  <div className={styles.column}>
    <small>{name}</small>
    {children}
  </div>
);
