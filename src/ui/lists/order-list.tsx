import {
  closestCenter,
  DndContext,
  type DragEndEvent,
  MouseSensor,
  TouchSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { SortableContext, useSortable, verticalListSortingStrategy } from '@dnd-kit/sortable';
import { CSS } from '@dnd-kit/utilities';
import DragIcon from '~icons/ic/round-drag-handle';
import { SwitchButton } from '../settings/setting-items';
import styles from './order-list.module.css';

export interface OrderItem {
  readonly key: string;
  readonly name: string;
  readonly isOn: boolean;
}

interface OrderListProps {
  items: readonly OrderItem[];
  /** The row at one place is dropped at another. */
  onMove: (from: number, to: number) => void;
  onToggle: (index: number) => void;
}

/** A finger that rests so long lifts the row; one that moves sooner scrolls the page. */
const LONG_PRESS = { delay: 300, tolerance: 8 };

/** Rows that a long press lifts and a finger puts in order, each with a switch. */
export function OrderList({ items, onMove, onToggle }: OrderListProps) {
  const sensors = useSensors(
    useSensor(TouchSensor, { activationConstraint: LONG_PRESS }),
    useSensor(MouseSensor, { activationConstraint: LONG_PRESS }),
  );
  const placeOf = (key: unknown) => items.findIndex((item) => item.key === key);
  const drop = ({ active, over }: DragEndEvent) => {
    if (over && over.id !== active.id) onMove(placeOf(active.id), placeOf(over.id));
  };
  return (
    <DndContext sensors={sensors} collisionDetection={closestCenter} onDragEnd={drop}>
      <SortableContext items={items.map(({ key }) => key)} strategy={verticalListSortingStrategy}>
        <div className={styles.list}>
          {items.map((item, index) => (
            <Row key={item.key} item={item} onToggle={() => onToggle(index)} />
          ))}
        </div>
      </SortableContext>
    </DndContext>
  );
}

const Row = ({ item, onToggle }: { item: OrderItem; onToggle: () => void }) => {
  const { setNodeRef, listeners, transform, transition, isDragging } = useSortable({
    id: item.key,
  });
  // Rows only move up and down.
  const moved = transform && { ...transform, x: 0, scaleX: 1, scaleY: 1 };
  return (
    <div
      ref={setNodeRef}
      className={styles.row}
      data-lifted={isDragging || undefined}
      style={{ transform: CSS.Transform.toString(moved), transition }}
      {...listeners}
    >
      <DragIcon className={styles.handle} />
      <span>{item.name}</span>
      <SwitchButton label={item.name} value={item.isOn} onChanged={onToggle} />
    </div>
  );
};

/** The list with the item at one place put in at another. */
export function moved<Item>(items: readonly Item[], from: number, to: number): Item[] {
  const rest = items.toSpliced(from, 1);
  return rest.toSpliced(to, 0, items[from]!);
}
