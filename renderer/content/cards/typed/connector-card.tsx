import { firstText } from '../../../../common/loose-values.ts';
import { AppRow, ConnectorLogo } from '../../../connectors/app-row.tsx';
import { ConnectedMark } from '../../../connectors/connector-row.tsx';
import { type CardRendererProps, translate } from '../card-context.ts';
import { CardButton } from '../frame/card-frame.tsx';
import styles from './connector-card.module.css';
import { TypedCard } from './typed-card.tsx';

/** Asks for the access to a service that the request at hand needs. */
export function ConnectorCardRenderer({ card, props, ctx, busy = false, appearance }: CardRendererProps) {
  const app = {
    name: firstText(props, ['toolkit']),
    display_name: firstText(props, ['displayName', 'display_name']),
    logo_url: firstText(props, ['logoUrl', 'logo_url']),
  };
  const action = firstText(props, ['connectAction', 'connect_action']);
  const message = firstText(props, ['message']) || translate(ctx, 'chat.card.connector.message');
  const label = translate(ctx, 'chat.card.connector.confirm');
  return (
    <TypedCard appearance={appearance}>
      <div className={styles.app}>
        <AppRow
          as="div"
          name={app.name}
          label={app.display_name || message}
          description={app.display_name && message}
          logo={<ConnectorLogo connector={app} />}
        >
          {props.connected === true ? (
            <ConnectedMark connector={app} isChecked />
          ) : (
            action && (
              <CardButton
                variant="primary"
                disabled={props.connectionStatusPending === true}
                pending={busy}
                onClick={() => ctx.onAction?.(card, { action, label, variant: 'primary', raw: {} })}
              >
                {label}
              </CardButton>
            )
          )}
        </AppRow>
      </div>
    </TypedCard>
  );
}
