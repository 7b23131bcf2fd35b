import { Component, type ErrorInfo, type ReactNode } from 'react';

interface DrawingBoundaryProps {
  /** Another key gives the children another chance. */
  resetKey: unknown;
  fallback: ReactNode;
  onFailure(error: Error, componentStack: ErrorInfo['componentStack']): void;
  children: ReactNode;
}

/** Keeps content of outside origin that can't be drawn from taking the page down. */
export class DrawingBoundary extends Component<DrawingBoundaryProps, { failed: boolean; resetKey: unknown }> {
  override state = { failed: false, resetKey: this.props.resetKey };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  static getDerivedStateFromProps({ resetKey }: DrawingBoundaryProps, state: { resetKey: unknown }) {
    return resetKey === state.resetKey ? null : { failed: false, resetKey };
  }

  override componentDidCatch(error: Error, { componentStack }: ErrorInfo) {
    this.props.onFailure(error, componentStack);
  }

  override render() {
    return this.state.failed ? this.props.fallback : this.props.children;
  }
}
