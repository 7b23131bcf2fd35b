import { useState } from 'react';
import { firstText } from '../../../../common/loose-values.ts';
import { ResourceImage } from '../../../ui/images/resource-image.tsx';
import { type CardRendererProps, translate } from '../card-context.ts';
import { CardActions, CardButton } from '../frame/card-frame.tsx';
import styles from './connector-card.module.css';
import { TypedCard } from './typed-card.tsx';

/** Asks for the access to a service that the request at hand needs. */
export function ConnectorCardRenderer({ card, props, ctx, busy = false, appearance }: CardRendererProps) {
  const [hasLogoFailed, setLogoFailed] = useState(false);
  const logoUrl = firstText(props, ['logoUrl', 'logo_url']);
  const name = firstText(props, ['displayName', 'display_name']);
  const action = firstText(props, ['connectAction', 'connect_action']);
  const isConnected = props.connected === true;
  const label = translate(ctx, isConnected ? 'chat.card.connector.connected' : 'chat.card.connector.confirm');
  return (
    <TypedCard appearance={appearance}>
      <div className={styles.request}>
        <span className={styles.logo}>
          {logoUrl && !hasLogoFailed ? (
            <ResourceImage url={logoUrl} alt={name} draggable={false} onLoad={(loaded) => setLogoFailed(!loaded)} />
          ) : (
            [...name][0]?.toUpperCase() || '·'
          )}
        </span>
        <p>{firstText(props, ['message']) || translate(ctx, 'chat.card.connector.message')}</p>
      </div>
      {action && (
        <CardActions>
          <CardButton
            variant="primary"
            disabled={busy || isConnected || props.connectionStatusPending === true}
            onClick={() => ctx.onAction?.(card, { action, label, variant: 'primary', raw: {} })}
          >
            {label}
          </CardButton>
        </CardActions>
      )}
    </TypedCard>
  );
}
