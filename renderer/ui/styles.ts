/** The style sheets that every page loads first. */
import './fonts.css';
import './tokens.css';
import './base.css';
