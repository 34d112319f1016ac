import { type ReactNode, useState } from 'react';
import { Pager } from './pager';
import styles from './tabs.module.css';

interface TabsProps {
  /** What each tab is called, and what it shows. */
  tabs: readonly (readonly [label: string, render: () => ReactNode])[];
}

/** A few lists side by side under their names, turned by a tap or a finger. */
export function Tabs({ tabs }: TabsProps) {
  const [index, setIndex] = useState(0);
  return (
    <>
      <div className={styles.bar} role="tablist">
        {tabs.map(([label], tab) => (
          <button
            key={label}
            type="button"
            role="tab"
            aria-selected={tab === index}
            onClick={() => setIndex(tab)}
          >
            {label}
          </button>
        ))}
      </div>
      <div className={styles.pages}>
        <Pager index={index} onChange={setIndex} pages={tabs.map(([, render]) => render)} />
      </div>
    </>
  );
}
