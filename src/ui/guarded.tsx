import { Component, type ReactNode } from 'react';

interface GuardedProps {
  children: ReactNode;
  fallback: ReactNode;
}

/** Keeps a view that fails while it is drawn from taking the whole app off the screen. */
export class Guarded extends Component<GuardedProps, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override render() {
    return this.state.hasFailed ? this.props.fallback : this.props.children;
  }
}
