/** The style sheets that every page loads first: they set the order of the cascade layers. */
import './fonts.css';
import './tokens.css';
import './base.css';
